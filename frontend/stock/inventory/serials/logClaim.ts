/*
 * Stores one warranty claim in `pos_warranty_claims`, giving it an id and a day inside the
 * serialized write.
 */
import { localDay } from "../../../../shared/day/businessDay";
import { momentId } from "../../../../shared/ids";
import type { WarrantyClaim } from "../../../../shared/records/stock";
import { withSerializedDataWrite } from "../../../core/store/withSerializedDataWrite";

export const ACTIONS = ["Repair", "Replace", "Sent to service centre"] as const satisfies WarrantyClaim["action"][];

/** Notes a fault of a sold unit. */
export async function logClaim(claim: Omit<WarrantyClaim, "id" | "date">): Promise<void> {
  await withSerializedDataWrite({}, () => {
    // One instant gives both the id and the day, so they can't fall on different sides of
    // midnight.
    const now = new Date();
    const logged: WarrantyClaim = { id: momentId("WC-", now.getTime()), date: localDay(now), ...claim };
    return { changes: { pos_warranty_claims: { upsert: [logged], front: true } } };
  });
}
