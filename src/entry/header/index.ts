/*
 * Signatures for whoever builds on them:
 *
 * newHeader(spec: HeaderSpec, cari?: { cari_kodu: string; adres_no?: Numeral }): Promise<HeaderForm>
 *   The form with today's dates, the next number, the user's lists, defaults and locks, and the single
 *   customer or the one given. Rejects when the database can't be read; warns and restarts without a warehouse.
 * headerFields(form: HeaderForm, redraw: () => void): TemplateResult
 *   Draws the fields, pickers included (they open over the page, which stays as it is).
 * headerFault(form: HeaderForm, checks: readonly HeaderCheck[]): string | undefined
 *   Message of the first check that fails; show it with showAlert.
 * headerRecord(form: HeaderForm): the members that all kinds' headers have in common (seri_no, sira_no,
 *   belge_no, evrak_tarihi, belge_tarihi, depoid, depoadi, cari_kodu, cari_adi, cari_adres_no, cari_adres,
 *   aciklama, sorumluluk_merkezi, proje_alani, temsilci_kodu, doviz_id, doviz_sembol, doviz_kuru)
 * form.cari goes to makeDocument as its `cari`.
 * scannedNumber(form: HeaderForm, barcode: string): boolean   a scan on the start page fills sira_no
 * evrakustbilgi_popup(edit: HeaderEdit): Promise<boolean>   header popup of a stored document, see edit.ts
 */
