/*
 * Supplies the buyer for a document that goes to the terminal. A stored buyer that is complete is
 * returned untouched; otherwise a form opens over a working copy of it. City, district and tax
 * office depend on each other in that order, so a choice in one resets those below it and redraws
 * their lists. Confirming turns the working copy back into the stored buyer's shape, and the popup
 * closes with it only once buyerFault finds nothing.
 */
import { html } from 'lit-html';
import { fold, titleCase } from '../../base/text';
import type { Header } from '../../domain/evrak';
import { NO_TAX_NUMBER } from '../../domain/user';
import type { Refusal } from '../../flow/kind';
import { words } from '../../languages/words';
import {
  buyerFault,
  COMPANY,
  type CustomerParty,
  isComplete,
  storedBuyer,
} from '../../services/terminal/buyer';
import { confirmBar } from '../../ui/actionBar';
import { showAlert } from '../../ui/dialogs';
import { facts } from '../../ui/facts';
import { formFields, numberField, selectField, textField } from '../../ui/fields';
import { oneAtATime } from '../../ui/guard';
import { typeOnNumericPad } from '../../ui/keypadField';
import { navbar } from '../../ui/navbar';
import { openPopup } from '../../ui/popup';

export const NO_REQUEST: Refusal = { refused: 'Doküman oluşturulurken bir hata ile karşılaşıldı!' };

/**
 * The buyer of a document, completed by the user where need be; nothing when there is none to be had.
 * A collection needs its address to exist.
 */
export async function getCustomerInfo(
  evrak: Header,
  { isCollection = false } = {},
): Promise<CustomerParty | undefined> {
  let buyer: CustomerParty | undefined;
  try {
    buyer = await storedBuyer(evrak, isCollection);
  } catch (error) {
    // A failed lookup gives undefined just as a missing buyer does, but without an alert here, so
    // the caller has to tell the user.
    console.error(error);
    return undefined;
  }
  if (buyer) return isComplete(buyer) ? buyer : askBuyer(buyer);
  await showAlert('Cari Bilgileri Bulunamadı');
  return undefined;
}

/** A stored place is found however its letters are cased; one that is not stays to be chosen. */
const spelledAs = (names: readonly string[], name: string): string =>
  names.find((it) => fold(it) === fold(name.trim())) ?? '';

async function askBuyer(stored: CustomerParty): Promise<CustomerParty | undefined> {
  const { getIlIlceMap, vergiDaireleriGetir } = await import('../../domain/places/places');
  const provinces = [...getIlIlceMap().keys()];
  // The blanks come first so that stored values win over them. They give the form every key it may
  // bind, whichever type of customer is stored.
  const form = { FirstName: '', FamilyName: '', TaxOfficeName: '', ...stored };
  const isCompany = stored.CustomerType === COMPANY;

  const districts = () => getIlIlceMap().get(form.City) ?? [];
  // Without a district there are no offices to choose from. A district with none of its own gets
  // those listed under MERKEZ for the same city. Sorting by Turkish rules puts Ç after C and not
  // behind Z.
  function offices(): string[] {
    if (!form.District) return [];
    const own = vergiDaireleriGetir(form.City, form.District);
    return (own.length > 0 ? own : vergiDaireleriGetir(form.City, 'MERKEZ'))
      .map(({ taxoffice }) => taxoffice)
      .sort((a, b) => a.localeCompare(b, 'tr'));
  }
  // Nothing is proposed: it would go onto the electronic document unread.
  function setDistrict(name: string): void {
    form.District = name;
    form.TaxOfficeName = '';
  }
  // The city must be set first, because districts() reads it from the form. The stored district is
  // looked up in the new city: it is selected again if that city has one of the same name, and
  // otherwise the field goes back to the empty choice.
  function setCity(name: string): void {
    form.City = name;
    setDistrict(spelledAs(districts(), stored.District));
  }
  // Runs once before the form opens, so that city and district hold spellings from the lists or
  // stay empty. A select could not show a stored value whose letters are cased differently from
  // its option.
  setCity(spelledAs(provinces, stored.City));

  // Builds a fresh result from the form at each call and leaves both the form and the stored buyer
  // unchanged. Stored fields that the form does not show are carried over, and an empty tax number
  // becomes NO_TAX_NUMBER.
  function entered(): CustomerParty {
    const common = {
      TaxNumber: form.TaxNumber.trim() || NO_TAX_NUMBER,
      City: titleCase(form.City),
      District: titleCase(form.District),
    };
    return stored.CustomerType === COMPANY
      ? {
          ...stored,
          ...common,
          CompanyName: form.CompanyName.trim(),
          TaxOfficeName: form.TaxOfficeName,
        }
      : {
          ...stored,
          ...common,
          FirstName: form.FirstName.trim(),
          FamilyName: form.FamilyName.trim(),
        };
  }

  // The id serves both as key of the form and as id of the input, which is how onShow finds
  // #TaxNumber.
  const typed = (id: 'FirstName' | 'FamilyName' | 'CompanyName' | 'TaxNumber', label: string) => ({
    id,
    label,
    placeholder: id === 'TaxNumber' ? 'Müşteri VKN/TCKN' : label,
    value: form[id],
    write: (value: string) => {
      form[id] = value;
    },
  });

  return openPopup<CustomerParty>(
    (popup) => {
      // The input exists only once the popup has been rendered, so the numeric pad is attached
      // here and not while the page is being built.
      popup.onShow(() => {
        const taxNumber = popup.el.querySelector<HTMLInputElement>('#TaxNumber');
        if (taxNumber) typeOnNumericPad(taxNumber, popup.signal);
      });
      // The button and the Enter key share this one guarded function, so they cannot confirm side
      // by side. A fault leaves the popup open with what was entered.
      const confirm = oneAtATime(async () => {
        const fault = buyerFault(entered());
        if (fault) await showAlert(fault);
        else popup.close(entered());
      });
      const onKey = ({ key, target }: KeyboardEvent) => {
        if (key !== 'Enter' || !(target instanceof HTMLInputElement)) return;
        // Leaving the field makes the browser fire a pending change event, so the last typed text
        // can reach the form before confirm reads it.
        target.blur();
        void confirm();
      };
      const select = (
        id: 'City' | 'District' | 'TaxOfficeName',
        label: string,
        names: readonly string[],
        write: (name: string) => void,
      ) =>
        selectField({
          id,
          label,
          value: form[id],
          options: [
            { value: '', text: id === 'City' || form.City ? 'SEÇİNİZ' : 'ŞEHİR SEÇİNİZ' },
            ...names.map((name) => ({ value: name, text: name })),
          ],
          // The redraw is needed because the options of the other selects are computed from the
          // form: a new city brings other districts and empties the offices until a district is
          // set.
          write(name) {
            write(name);
            popup.redraw();
          },
        });

      return () => html`
      <div class="page">
        ${navbar({ title: 'Müşteri Bilgileri' })}
        ${confirmBar(popup, words.ok, confirm)}
        <div class="page-content" @keydown=${onKey}>
          ${facts([{ label: 'Tüzel Cari', value: isCompany ? 'Evet' : 'Hayır' }])}
          ${formFields(
            isCompany
              ? textField(typed('CompanyName', 'Şirket Adı'))
              : [
                  textField(typed('FirstName', 'Müşteri İsim')),
                  textField(typed('FamilyName', 'Müşteri Soyisim')),
                ],
            numberField(typed('TaxNumber', isCompany ? 'Müşteri VKN' : 'Müşteri TCKN')),
            select('City', 'Müşteri Şehir', provinces, setCity),
            select('District', 'Müşteri İlçe', districts(), setDistrict),
            isCompany
              ? select('TaxOfficeName', 'Müşteri Vergi Dairesi', offices(), (name) => {
                  form.TaxOfficeName = name;
                })
              : [],
          )}
        </div>
      </div>
    `;
    },
    { asksOnLeave: true },
  );
}
