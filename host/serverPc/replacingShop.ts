import { Refusal } from "../../shared/refusal";
import type { HostContext } from "../context";
import { copyAnew, forgetShop, isCounter } from "../database/place";
import type { InTheWay } from "../shopServer/program/serverProgram";

/** Has another shop come into the database of this PC, whose own counter goes on from that. */
export async function replacingShop<Result>(
  context: HostContext,
  inTheWay: InTheWay | undefined,
  bringIn: () => Promise<Result>,
): Promise<Result> {
  const { note, keepNote, dropNote } = context.database.queries.counterWork;
  // Else this PC would hand over what it has copied of a wrong shop, as if the right one had lost it.
  const wrong = inTheWay?.isUntouched && note("origin")?.shop;
  if (wrong) keepNote("wrongShop", wrong);
  // The records of a PC that is no counter yet can be in the shop which makes room.
  if (!isCounter(context)) forgetShop(context.database.queries.counterWork);
  try {
    const result = await bringIn();
    if (isCounter(context)) copyAnew(context);
    return result;
  } catch (error) {
    // Where the answer alone was lost, the other shop has arrived.
    if (error instanceof Refusal) dropNote("wrongShop");
    throw error;
  }
}
