/*
 * Builds the HTML of a receipt-width slip out of strings. A caller makes the body with
 * detailsTable, namedMarkup, quantityText and slipTime, then hands it to slipPage, which sets it
 * between the shop's name and two signatures. Escaping is divided: slipPage escapes the title and
 * the shop's name and phone, and the helpers escape names and quantities. Headings, labels, the
 * values of details and the body go in as they are, so callers must escape what they put there.
 */
import { escapeHtml } from "../../../shared/escapeHtml";

/** An English text with the same in Urdu. */
export type TwoTongues = readonly [english: string, urdu: string];

export const urdu = (text: string): string => `<span class="urdu" dir="auto">${text}</span>`;

const twoLines = ([english, inUrdu]: TwoTongues): string => `${english}<br>${urdu(inUrdu)}`;

/**
 * The body takes 72 mm of the 80 mm page, and the automatic margins share the rest, 4 mm on each
 * side. The height follows the content, so a longer list makes a longer slip.
 */
const STYLE = `
  @page { size: 80mm auto; margin: 0 }
  body { width: 72mm; margin: 0 auto; padding: 3mm 0; font: 12px 'Segoe UI', Arial, 'Receipt Urdu', sans-serif; color: #000 }
  h1, h2, p { margin: 0; text-align: center }
  h1 { font-size: 15px }
  h2 { font-size: 13px; margin: 6px 0; padding: 4px 0; border-block: 1px dashed #000 }
  .urdu { direction: rtl; unicode-bidi: isolate; font: 1.05em/2.3 'Receipt Urdu', 'Segoe UI', sans-serif }
  table { width: 100%; border-collapse: collapse }
  th, td { padding: 2px 0; text-align: left; vertical-align: top; overflow-wrap: anywhere }
  .details th { width: 34%; padding-right: 6px; font-weight: 600 }
  .items { margin-top: 6px }
  .items th { font-size: 11px; border-bottom: 1px solid #000 }
  .items td { border-bottom: 1px dotted #000 }
  .items :is(th, td):first-child { width: 5mm }
  .items :is(th, td):last-child { padding-left: 6px; text-align: right; white-space: nowrap }
  small { font-size: 10px }
  .large { font-size: 16px }
  .signatures { display: flex; gap: 8mm; margin-top: 26px; font-size: 11px; text-align: center }
  .signatures div { flex: 1; border-top: 1px solid #000; padding-top: 2px }
  .note { margin-top: 8px; font-size: 10px }
`;

interface Slip {
  title: string;
  shop: { name: string; phone?: string };
  /** Markup. */
  heading: TwoTongues;
  body: string;
  signatures: readonly [TwoTongues, TwoTongues];
  note?: TwoTongues;
  /**
   * Goes ahead of STYLE in the same style element. When it is empty, no font is embedded and the
   * Urdu falls back on the other families named in STYLE.
   */
  fontCss: string;
}

/** A slip for the 80 mm receipt printer, as a page of its own. */
export function slipPage({ title, shop, heading, body, signatures, note, fontCss }: Slip): string {
  return `<!doctype html>
<html lang="en">
<head><meta charset="utf-8"><title>${escapeHtml(title)}</title><style>${fontCss}${STYLE}</style></head>
<body>
<h1>${escapeHtml(shop.name)}</h1>
${shop.phone ? `<p>${escapeHtml(shop.phone)}</p>` : ""}
<h2>${twoLines(heading)}</h2>
${body}
<div class="signatures">${signatures.map((label) => `<div>${twoLines(label)}</div>`).join("")}</div>
${note ? `<p class="note">${twoLines(note)}</p>` : ""}
</body>
</html>`;
}

/** The rows of a slip's details. `value` is markup; a row without one is left out, unless it says `always`. */
export function detailsTable(rows: readonly { label: TwoTongues; value: string; always?: boolean }[]): string {
  // `always` keeps a row whose value is empty, with its label and a blank cell. A walk-in's
  // missing CNIC thus drops out, while a transfer without a user still has its "By".
  const shown = rows.filter(({ value, always }) => value || always);
  const row = ({ label, value }: (typeof rows)[number]) => `<tr><th>${twoLines(label)}</th><td>${value}</td></tr>`;
  return `<table class="details">${shown.map(row).join("")}</table>`;
}

/** A name and, in small type under it, what tells it from others of that name. */
export function namedMarkup(name: string, detail?: string): string {
  return escapeHtml(name) + (detail ? `<br><small>${escapeHtml(detail)}</small>` : "");
}

export const quantityText = (qty: number, unit?: string): string => escapeHtml(unit ? `${qty} ${unit}` : qty);

/** "05-03-2025 14:07", in the shop's own time. */
export function slipTime(time: string | Date): string {
  // Stored times are text and those on screen can be dates; both end as a Date. The getters below
  // read it in the device's time zone, so 09:07 UTC prints as 14:07 where clocks are five hours
  // ahead. Text that is no date gives "NaN" in each place.
  const at = new Date(time);
  // Months count from 0, hence the 1 that is added. Padding turns 5 March, 9:07 into "05", "03",
  // "09" and "07".
  const [day, month, hour, minute] = [at.getDate(), at.getMonth() + 1, at.getHours(), at.getMinutes()].map((part) =>
    String(part).padStart(2, "0"),
  );
  return `${day}-${month}-${at.getFullYear()} ${hour}:${minute}`;
}
