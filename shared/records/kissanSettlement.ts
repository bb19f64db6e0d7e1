/** That the bank has paid a Kissan Card bill (`pos_kissan_settlements`). It is never changed or taken back. */
export interface KissanSettlement {
  id: string;
  invoiceId: string;
  /** In rupees. */
  amount: number;
  /** The day on which the bank paid, as entered. */
  receivedOn: string;
  /** The bank's own. */
  reference?: string;
  /** The id of the receipt that it came with. */
  receipt?: string;
  user: string;
  /** ISO 8601. */
  at: string;
}
