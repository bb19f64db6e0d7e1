/** What belongs to one PC, as its shopkeeper knows it. The last one takes every key that is none of the others. */
const NAMES: readonly [keys: RegExp, name: string][] = [
  [/^pos_held_orders$/, "held orders"],
  [/^pos_invoice_counter$|^invoice_(prefix|start_num)$/, "the numbering of this PC's bills"],
  [/^pos_day_openings$/, "the opening cash of earlier days"],
  [/^invoice_/, "receipt designs"],
  [/^bc_/, "label designs"],
  [/^printer_/, "printers"],
  [/^pos_stock_entries$/, "the history of received stock"],
  [/^pos_warranty_claims$/, "warranty claims"],
  [/^pos_price_(schedule|history)$/, "planned and earlier prices"],
  [/^pos_account_heads$/, "the headings of the cash book"],
  [/^pos_activity_log$/, "the activity log"],
  [/^/, "settings of its screens"],
];

/** Names what stays on the PC when its shop moves: "receipt designs, the activity log, settings of its screens". */
export function keptHere(keys: readonly string[]): string {
  const found = new Set(keys.map((key) => NAMES.find(([known]) => known.test(key))));
  return NAMES.filter((entry) => found.has(entry))
    .map(([, name]) => name)
    .join(", ");
}
