/*
 * Third page of the wizard: it draws a field for each rate in newAccount and goes on without a
 * check.
 */
import { fromField } from '../../base/numbers';
import { newAccount } from '../../sync/account/newAccount';
import { formFields, numberField } from '../../ui/fields';
import type { Screen } from '../../ui/screen';
import { leadsTo, wizardStep } from './register.step';

const rateField = (value: string, n: number) =>
  numberField({
    id: `vergioran${n + 1}`,
    label: `Vergi Oranı - ${n + 1}`,
    value,
    decimals: true,
    // n counts from 0 and labels from 1, so "Vergi Oranı - 1" writes rates[0].
    write(rate) {
      newAccount.rates[n] = fromField(rate);
    },
  });

const register_genel1: Screen = () =>
  wizardStep('Adım 3 | Genel Ayarlar - 1', leadsTo('register_genel2'), () =>
    formFields(newAccount.rates.map(rateField)),
  );

export default register_genel1;
