import type { RowChangeAnswer } from "../../shared/bridge/storeChannel";
import type { HostContext } from "../context";
import type { Entries } from "../database/engine/plainTypes";
import { isCounter } from "../database/place";
import { counterOf } from "./counter";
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

/** What a backup says of bill numbers counts on the counter that has made it: every other one has a series of its own. */
export function withoutOthersSeries({ database }: HostContext, backup: Entries): Entries {
  const { invoice_prefix: prefix, pos_invoice_counter: _counter, ...others } = backup;
  return prefix === database.get<string>("invoice_prefix") ? backup : others;
}

/** After a restored backup the shared records are copied anew. */
export async function copyAfter<Result>(
  context: HostContext,
  restore: () => Result | Promise<Result>,
): Promise<Result> {
  const counter = counterOf(context);
  try {
    return await restore();
  } finally {
    context.database.transaction(() => counter.mirror.forget());
    counter.work();
  }
}
