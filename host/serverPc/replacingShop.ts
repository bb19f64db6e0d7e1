import { Refusal } from "../../shared/refusal";
import type { HostContext } from "../context";
import { copiedShop, copyAnew, forgetShop, isCounter } from "../database/place";
import type { InTheWay } from "../shopServer/program/serverProgram";

/** Has another shop come into the database of this PC, whose own counter goes on from that. */
export async function replacingShop<Result>(
  context: HostContext,
  inTheWay: InTheWay | undefined,
  bringIn: () => Promise<Result>,
): Promise<Result> {
  const { counterWork } = context.database.queries;
  // Else this PC would hand over what it has copied of a wrong shop, as if the right one had lost it.
  const wrong = inTheWay?.isUntouched && copiedShop(counterWork);
  if (wrong) counterWork.keepNote("wrongShop", wrong);
  // The records of a PC that is no counter yet can be in the shop which makes room.
  if (!isCounter(context)) forgetShop(counterWork);
  try {
    const result = await bringIn();
    if (isCounter(context)) copyAnew(context);
    return result;
  } catch (error) {
    // Where the answer alone was lost, the other shop has arrived.
    if (error instanceof Refusal) counterWork.dropNote("wrongShop");
    throw error;
  }
}
