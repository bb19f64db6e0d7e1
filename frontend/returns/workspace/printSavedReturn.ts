import { Refusal } from "../../../shared/refusal";
import { showFailure } from "../../core/showFailure";
import { findRecord } from "../../core/store/storeClient";
import { type PrintOutcome, printReturnReceipt } from "../../printing";

/** Prints the receipt of a return that was just saved. What goes wrong is shown, and answers nothing. */
export async function printSavedReturn(
  returnId: string,
  templateId?: string,
  auto?: boolean,
): Promise<PrintOutcome | undefined> {
  try {
    const record = await findRecord("pos_returns", returnId);
    if (!record) throw new Refusal("Return receipt is not available yet. Please retry.");
    return await printReturnReceipt(record, templateId, auto);
  } catch (error) {
    showFailure(error, "Could not print return.");
    return undefined;
  }
}
