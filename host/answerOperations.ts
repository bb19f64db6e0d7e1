import type { CounterAnswer } from "../shared/bridge/counterChannel";
import type { OperationRequest, Operations } from "../shared/bridge/operations";
import { Refusal } from "../shared/refusal";
import type { HostContext } from "./context";
import { faultReason } from "./faultReason";

/** What the host does for each operation of a table. It answers the data, or throws a refusal. */
export type OperationWork<Table extends Operations<Table>> = {
  [Op in keyof Table]: (
    context: HostContext,
    request: OperationRequest<Table, Op>,
  ) => Table[Op]["data"] | Promise<Table[Op]["data"]>;
};

/** A method of the shop server's channel out of the work for its operations. */
export function answerOperations<Table extends Operations<Table>>(work: OperationWork<Table>) {
  return (context: HostContext, request: OperationRequest<Table>): Promise<CounterAnswer<Table[keyof Table]["data"]>> =>
    inEnvelope(context, async () => {
      const op = request?.op;
      if (!Object.hasOwn(work, op)) throw new Refusal("This version of the program doesn't know that action.");
      return work[op](context, request as never);
    });
}

/** What is answered by every method of that channel: the data, or the sentence of the refusal. */
export async function inEnvelope<Data>(
  { log }: Pick<HostContext, "log">,
  work: () => Data | Promise<Data>,
): Promise<CounterAnswer<Data>> {
  try {
    return { ok: true, data: await work() };
  } catch (error) {
    if (error instanceof Refusal) return { ok: false, error: error.message, code: error.code };
    log.error("Something failed that the shop server was asked for.", error);
    const reason = faultReason(error);
    const what = reason ? `, because ${reason}` : ". What happened stands in host.log, beside the shop's data.";
    return { ok: false, error: `This could not be done${what}` };
  }
}
