import * as v from 'valibot';
import { asText, json } from '../../base/schemas';
import { cloudUri, postToBackOffice } from '../request';
import { QUERY_TIMEOUT } from './rows';

const Place = v.pipe(
  v.nullish(
    v.object({
      MahalleSemt: asText,
      CaddeSokak: asText,
      DaireNO: asText,
      KapiNO: asText,
      IlceAdi: asText,
      IlAdi: asText,
    }),
    {},
  ),
  v.transform(({ MahalleSemt, CaddeSokak, DaireNO, KapiNO, IlceAdi, IlAdi }) =>
    [
      MahalleSemt,
      CaddeSokak,
      DaireNO && `Daire: ${DaireNO}`,
      KapiNO && `Kapı No: ${KapiNO}`,
      IlceAdi + (IlAdi && `/${IlAdi}`),
    ]
      .join(' ')
      .trim(),
  ),
);

const Taxpayer = v.object({
  Unvan: asText,
  Adi: asText,
  Soyadi: asText,
  VergiDairesiAdi: asText,
  IkametgahAdresi: Place,
  IsAdresi: Place,
});

const Reply = json(v.looseObject({ status: v.unknown() }));

/** The tax register's own answer to a number. Fails without a readable one. */
export async function askTaxRegister(vergi_numarasi: string) {
  const body = { cloudUri: cloudUri(), sorgulanacak_tckn_vkn: vergi_numarasi };
  const payload = await postToBackOffice('vknTcknSorgulamaNBS', body, { timeout: QUERY_TIMEOUT });
  return v.parse(Reply, payload);
}

/** What the tax register knows of a number; undefined when it is not in it. Fails without a readable reply. */
export async function vknBilgileriGetir(vergi_numarasi: string) {
  const { status, returnvalue } = await askTaxRegister(vergi_numarasi);
  if (status !== true) return undefined;
  const found = v.parse(json(Taxpayer), returnvalue);
  return {
    cari_adi: found.Unvan || `${found.Adi} ${found.Soyadi}`,
    vergi_dairesi: found.VergiDairesiAdi,
    adres: found.IkametgahAdresi || found.IsAdresi || '-',
  };
}
