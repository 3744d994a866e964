/*
 * Second page of the wizard: it asks which program the account works with and shows the connection
 * fields that choice needs. The choice and the fields live in newAccount; choosing redraws, and
 * details then picks the fields anew. Going on requires kontrol_db to pass.
 */
import { html } from 'lit-html';
import { kontrol_db, newAccount, PROGRAM_TIPI } from '../../sync/account/newAccount';
import { bound, formFields, passwordField, textField } from '../../ui/fields';
import { radioRow } from '../../ui/radioRow';
import type { Screen } from '../../ui/screen';
import { leadsTo, wizardStep } from './register.step';

const KINDS = [
  [PROGRAM_TIPI.KX4, 'KX4'],
  [PROGRAM_TIPI.MIKROV15, 'Mikro - V15'],
  [PROGRAM_TIPI.NONE, 'Entegrasyon Kullanmıyorum'],
] as const;

/**
 * NONE yields no fields, KX4 a single link, and the remaining kind the five database fields.
 */
function details(): unknown[] {
  const { program_tipi, database } = newAccount;
  if (program_tipi === PROGRAM_TIPI.NONE) return [];
  if (program_tipi === PROGRAM_TIPI.KX4) {
    return [textField(bound<'bulutUrl'>(newAccount, 'bulutUrl', 'KX4 Bulut Linki'))];
  }
  return [
    textField(bound(database, 'dbIp', 'Veri Tabanı IP')),
    textField(bound(database, 'dbUserName', 'Veri Tabanı Kullanıcı Adı')),
    passwordField(bound(database, 'dbPass', 'Veri Tabanı Parola')),
    textField(bound(database, 'dbAnaVeriTabani', 'Ana Veri Tabanı Adı')),
    textField(bound(database, 'dbEntegreVeriTabani', 'Entegre Veri Tabanı Adı')),
  ];
}

const register_database: Screen = (page) => {
  const kind = ([value, text]: (typeof KINDS)[number]) =>
    radioRow('program_tipi', text, value === newAccount.program_tipi, () => {
      // Only the kind changes here. Values typed for another kind stay in newAccount and reappear
      // when it is chosen again.
      newAccount.program_tipi = value;
      page.redraw();
    });
  return wizardStep(
    'Adım 2 | Veri Tabanı Bilgileri',
    leadsTo('register_genel1', kontrol_db),
    () => html`
      <div class="list list-strong inset"><ul>${KINDS.map(kind)}</ul></div>
      ${formFields(details())}
    `,
  );
};

export default register_database;
