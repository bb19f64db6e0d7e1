import type { RowChangeAnswer } from "../../shared/bridge/storeChannel";
import type { HostContext } from "../context";
import { counterOf, isCounter } from "./counter";
import { counterPatch, type StorePatch } from "./counterWrites";
import { queueDone } from "./sentSales";

/** Saves what a screen has done. On a counter, what the server has to learn of it is queued with it. */
export function savePatch(context: HostContext, request: StorePatch): Record<string, RowChangeAnswer> {
  const { database } = context;
  if (!isCounter(context)) return database.patch(request.changes, request.sets);
  const answers = database.transaction(() => {
    const { changes, sets } = counterPatch(context, request);
    const written = database.patch(changes, sets);
    queueDone(context, written);
    return written;
  });
  counterOf(context).work();
  return answers;
}

/** After a restored backup the shared records are copied anew, and no invoice number is given a second time. */
export async function copyAfter<Result>(
  context: HostContext,
  restore: () => Result | Promise<Result>,
): Promise<Result> {
  const { database } = context;
  const lastNumber = () => Number.parseInt(database.get("pos_invoice_counter") ?? "", 10) || 0;
  const prefix = database.get<string>("invoice_prefix");
  const last = lastNumber();
  try {
    return await restore();
  } finally {
    database.transaction(() => {
      if (prefix) database.set("invoice_prefix", prefix);
      database.set("pos_invoice_counter", String(Math.max(last, lastNumber())));
      counterOf(context).mirror.forget();
    });
    counterOf(context).work();
  }
}
