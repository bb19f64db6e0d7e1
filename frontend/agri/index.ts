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
export { AGRI_REMOVAL_REASONS, INSPECTOR_SAMPLE } from "./removalReasons";
export { agriReturnWindow } from "./returnWindow";
export { claimedAmount, type SchemeProgress, schemeClaimId, schemeProgress, schemeRule } from "./schemeProgress";
export {
  lateChargeId,
  lateTag,
  monthsOverdue,
  type SeasonCreditLine,
  seasonKhata,
  seasonReminderUrdu,
} from "./seasonCredit";
export { type Season, type SeasonDueDays, seasonFromKey, seasonOf, seasonRange } from "./seasons";
