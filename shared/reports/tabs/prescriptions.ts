import type { PrescriptionRow } from "../../bridge/figureMethods";
import type { FigureRecords } from "../figures/reportRecords";

const moment = new Intl.DateTimeFormat("en-PK", {
  day: "2-digit",
  month: "short",
  year: "numeric",
  hour: "2-digit",
  minute: "2-digit",
});

/** The sales of medicines that need a prescription, where one was shown; the latest first. */
export function prescriptions(records: FigureRecords): PrescriptionRow[] {
  const rows: { time: number; row: PrescriptionRow }[] = [];
  for (const sale of records.sales(["time"], ["name", "size", "quantity", "rx", "rxInfo"], "rx")) {
    const medicines = (sale.items ?? []).filter(({ rx }) => rx);
    const shown = medicines.length > 0 && sale.items?.find(({ rxInfo }) => rxInfo)?.rxInfo;
    if (!shown) continue;
    const time = Date.parse(sale.time);
    rows.push({
      time,
      row: {
        date: Number.isNaN(time) ? "" : moment.format(time),
        invoice: String(sale.id),
        patient: shown.patient,
        doctor: shown.doctor,
        ref: shown.ref ?? "",
        medicines: medicines
          .map(({ name, size, quantity }) => `${name}${size ? ` (${size})` : ""} × ${quantity}`)
          .join("; "),
      },
    });
  }
  return rows.sort((a, b) => b.time - a.time).map(({ row }) => row);
}
