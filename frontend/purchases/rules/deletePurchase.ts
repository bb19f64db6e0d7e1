import { Refusal } from "../../../shared/refusal";
import { withSerializedDataWrite } from "../../core/store/withSerializedDataWrite";

/** Takes a purchase whose goods have not come out of the list. A received one is cancelled instead. */
export async function deletePurchase(id: string): Promise<void> {
  await withSerializedDataWrite({ purchase: ["pos_purchases", id] }, ({ purchase }) => {
    if (!purchase) return null;
    if (purchase.status === "Cancelled") throw new Refusal("Cancelled purchases are retained for history.");
    if (purchase.status === "Received")
      throw new Refusal("This purchase has been received meanwhile. Look at it again.");
    return { changes: { pos_purchases: { remove: [id] } } };
  });
}
