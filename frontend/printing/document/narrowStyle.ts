/** On the 58 mm roll a table has no room: each item is a small block of its name and its labelled figures. */
export const narrowStyle = `
  body { padding: 3mm 5mm 6mm; line-height: 1.4 }
  .shop { letter-spacing: .02em }
  .title, .thanks { letter-spacing: .04em }
  .row { flex-wrap: wrap }
  .row > :last-child { margin-left: auto; max-width: 100%; overflow-wrap: anywhere }
  .receipt-items, .receipt-items tbody { display: block }
  .receipt-items :is(colgroup, thead) { display: none }
  .receipt-items tr {
    display: grid; grid-template-columns: 1fr 1fr; gap: 2px 8px; padding: 5px 0; border-bottom: 1px dashed #bbb;
  }
  .receipt-items td {
    display: flex; justify-content: space-between; gap: 4px; padding: 1px 0 !important; border: 0; line-height: 1.35;
    font-size: 9px !important; text-align: left !important;
  }
  .receipt-items td::before { content: attr(data-item-label); font-weight: 400 }
  .receipt-items td[data-item-field="product"] {
    display: block; grid-column: 1 / -1; order: -1; font-size: 1em !important; font-weight: 700;
  }
  .receipt-items td[data-item-field="product"]::before { content: none }`;
