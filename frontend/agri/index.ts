/** The rules by which farm supplies are sold. */
export { bagLimitProblem, limitedBags, limitedCategories } from "../../shared/agri/bagLimit";
export { formatCnic } from "./cnic";
export { doseQuantity } from "./doseQuantity";
export { KissanDueStrip } from "./kissan/KissanDueStrip";
export { KissanProvider, useKissanReceivable } from "./kissan/KissanProvider";
export { KISSAN_LATE_DAYS } from "./kissan/kissanStatus";
export {
  aboveNotifiedPrice,
  type NotifiedSaleRow,
  notifiedMessage,
  notifiedSaleRows,
} from "./notifiedPrice";
export { useWaitingRates } from "./rates/useWaitingRates";
export { agriReturnWindow } from "./returnWindow";
export { type SchemeProgress, schemeProgress, schemeRule } from "./schemeProgress";
export { seasonReminderUrdu } from "./seasonReminderUrdu";
