/** Documents and lists as files. */
export interface PrintMethods {
  /**
   * Saves a document as a PDF where the person says; `page` is the screen whose right to export counts.
   * On a PC that can't ask where, the file itself comes back (base64), for the screens to save.
   */
  exportPdf(document: { html: string; title: string; page: string }): Promise<{ canceled: boolean; pdf?: string }>;
}
