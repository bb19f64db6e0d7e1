import { signed } from "../../../../shared/events/stockAuditEntries";
import { classes } from "../../../kit";
import { resultTone } from "./countResult";

/** Counted less recorded, in the colour of what it says; null where nothing was counted. */
export function Difference({ difference }: { difference: number | null }) {
  const look = classes("tone tone-value font-semibold", `tone-${resultTone(difference)}`);
  return <span className={look}>{difference === null ? "—" : signed(difference)}</span>;
}
