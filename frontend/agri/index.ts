/** The rules by which farm supplies are sold. */
export { bagLimitProblem, limitedBags, limitedCategories } from "./bagLimit";
export { formatCnic } from "./cnic";
export { doseQuantity } from "./doseQuantity";
export { KISSAN_LATE_DAYS } from "./kissan/kissanStatus";
export { useKissanReceivable } from "./kissan/useKissanReceivable";
export {
  aboveNotifiedPrice,
  type NotifiedSaleRow,
  notifiedConfirmKey,
  notifiedMessage,
  notifiedSaleRows,
} from "./notifiedPrice";
export { agriReturnWindow } from "./returnWindow";
export { type SchemeProgress, schemeProgress, schemeRule } from "./schemeProgress";
export { seasonReminderUrdu } from "./seasonReminderUrdu";
