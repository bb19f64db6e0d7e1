import { Refusal } from "../../../../shared/refusal";
import { faultReason } from "../../../faultReason";

/** The import is the shop's already, and its rest follows with the next start. */
export class UnfinishedImport extends Refusal {
  constructor(cause: unknown) {
    const reason = faultReason(cause);
    super(
      `A part of the import is still missing${reason ? `, because ${reason}` : "."} The shop adds the rest when it is opened again.`,
    );
    this.cause = cause;
  }
}
