/** The look that all ruled invoices share. The frame around them is drawn on each page. */
export const registerCss = `
  .invoice { font-family: 'Receipt Urdu', 'Segoe UI', Arial, sans-serif }
  .invoice-head { border-bottom: 1px solid; padding-bottom: 4px; margin-bottom: 4px }
  .invoice-identity .shop, .invoice-heading { font-weight: 700 }
  .invoice-title { margin-top: 4px }
  .invoice-meta { display: flex; flex-wrap: wrap; gap: 0 18px; font-size: .9em; margin-bottom: 4px }
  .invoice-grid { border: 1px solid }
  .invoice-grid .receipt-items { margin: 0 }
  .invoice-grid .receipt-items :is(td, th) { padding-left: 3px; padding-right: 3px }
  .invoice-grid :is(th, td) + :is(th, td) { border-left: 1px solid }
  .invoice-grid thead tr:last-child th { border-bottom: 1px solid }
  .invoice-bottom { display: flex; gap: 12px; margin-top: 6px; break-inside: avoid }
  .invoice-notes { flex: 1; min-width: 0; unicode-bidi: plaintext }
  .invoice-notes > b { display: block }
  .invoice-notes > .closing { unicode-bidi: plaintext }
  .invoice-totals { flex: 0 0 44%; min-width: 180px }
  .invoice-total { border: solid; border-width: 2px 0; padding: 2px 0 }
  .invoice-payment { margin-top: 4px }
  .invoice-sign { display: flex; justify-content: space-between; gap: 12px; font-size: .85em }
  .invoice-sign > span { border-top: 1px solid; min-width: 25%; padding-top: 2px; text-align: center }

  .invoice-wholesale .invoice-head { display: flex; gap: 12px }
  .invoice-wholesale .invoice-head > div { flex: 1; min-width: 0; margin-top: 0 }
  .invoice-wholesale .invoice-grid th { background: #eee }
  :is(.invoice-wholesale, .invoice-trade) .invoice-grid td { border-bottom: 1px dotted #999 }
  .invoice-trade .invoice-head { border-bottom-width: 3px }

  .invoice-urdu, .invoice-urdu ~ [data-receipt-returned-items] { font-size: 1.15em }
  .invoice-urdu { font-family: 'Receipt Urdu', 'Segoe UI', Arial, sans-serif }
  .invoice-urdu thead tr:not(:last-child) th { border-bottom: 0 }
  .invoice-urdu th .urdu { white-space: nowrap }
  .invoice-urdu :is(.invoice-identity, .invoice-title) { direction: ltr }
  .invoice-urdu td:nth-child(2) { overflow-wrap: normal; word-break: normal }
`;
