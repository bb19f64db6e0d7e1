/*
 * Turns each bill that holds a prescription medicine and has prescription details into one row,
 * naming its medicines in a single text. What came back is found by the bill's id first and then
 * by the line's cartId.
 */
import type { PrescriptionRow } from "../../bridge/figureMethods";
import { roundQty } from "../../money/quantities";
import { returnsByBill } from "../../returns/returnsOfBills";
import type { ReportData } from "../reportData";

const moment = new Intl.DateTimeFormat("en-PK", {
  day: "2-digit",
  month: "short",
  year: "numeric",
  hour: "2-digit",
  minute: "2-digit",
});

/** The sales of medicines that need a prescription, where one was shown; the latest first. */
export function prescriptions(data: ReportData): PrescriptionRow[] {
  const returns = returnsByBill(data.givenBack);
  const rows: { time: number; row: PrescriptionRow }[] = [];
  for (const sale of data.sales(["time"], ["cartId", "name", "size", "quantity", "rx", "rxInfo"], "rx")) {
    const medicines = (sale.items ?? []).filter(({ rx }) => rx);
    // The details come from the first line that has any, even one that is not marked rx. A bill
    // without an rx line gives false here and is skipped too.
    const shown = medicines.length > 0 && sale.items?.find(({ rxInfo }) => rxInfo)?.rxInfo;
    if (!shown) continue;
    const returned = returns.get(String(sale.id))?.quantities;
    const time = Date.parse(sale.time);
    // The raw time travels beside the row because the formatted date cannot be sorted. A time that
    // cannot be parsed shows as empty, since formatting NaN would throw.
    rows.push({
      time,
      row: {
        date: Number.isNaN(time) ? "" : moment.format(time),
        invoice: String(sale.id),
        patient: shown.patient,
        doctor: shown.doctor,
        ref: shown.ref ?? "",
        medicines: medicines
          .map(({ cartId, name, size, quantity }) => {
            const back = roundQty(returned?.get(cartId) ?? 0);
            return `${name}${size ? ` (${size})` : ""} × ${quantity}${back > 0 ? ` (${back} returned)` : ""}`;
          })
          .join("; "),
      },
    });
  }
  return rows.sort((a, b) => b.time - a.time).map(({ row }) => row);
}
