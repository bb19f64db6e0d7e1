import { SETUP_ADMIN_KEY, USERS_KEY } from "../../shared/accounts";
import type { HostSide } from "../../shared/bridge/channel";
import type { FbrChannel } from "../../shared/bridge/fbrChannel";
import type {
  StoreAnswer,
  StoreChannel,
  StoreOperation,
  StoreOperations,
  StoreRequest,
} from "../../shared/bridge/storeChannel";
import { fbrCommandSchema } from "../../shared/fbrSettings";
import { Refusal } from "../../shared/refusal";
import { LAZY_KEYS } from "../../shared/storageKeys";
import { checkStoreRequest, readableText } from "../access/accountKeys";
import { signedInUser } from "../access/rights";
import type { HostContext } from "../context";
import type { Entries } from "./types";
import { withoutCustomerBalances } from "./wholeSets";

/** Under this marker the screens' old store in the browser is taken over once. */
const HANDOVER = "web_view_store_v1";

type Operations = {
  [Op in StoreOperation]: (
    context: HostContext,
    request: StoreOperations[Op]["request"],
  ) => undefined extends StoreOperations[Op]["value"] ? void : StoreOperations[Op]["value"];
};

const operations: Operations = {
  get: (context, { key }) => readableText(context, key, context.database.get(key, true)),
  set: ({ database }, { key, value }) => database.set(key, value),
  setMany: ({ database }, { entries }) => database.setManyFromApp(entries),
  remove: ({ database }, { key }) => database.remove(key),
  clear: ({ database }) => database.clear(),
  keys: ({ database }) => database.keys(),
  patch: ({ database }, { changes, sets }) => database.patch(changes, sets),
  restore(context, { entries }) {
    // Who may restore the shop's records may not yet replace its accounts. The actor is left out of every restore.
    checkStoreRequest(context, { op: "setMany", entries: { ...entries, pos_audit_actor: "null" } });
    return context.database.restore(entries);
  },
  export: (context) => exported(context),
  migrate: ({ database }, { entries }) => database.migrate(entries, HANDOVER),
  preload(context) {
    const entries = context.database.entries(false, new Set(LAZY_KEYS), true);
    for (const key of [SETUP_ADMIN_KEY, USERS_KEY]) {
      if (key in entries) entries[key] = readableText(context, key, entries[key] ?? null) ?? "null";
    }
    return { entries, lazy: [...LAZY_KEYS] };
  },
  saveImage: ({ database }, { dataUrl }) => database.media.save(dataUrl),
  salesQuery: ({ database }, { key, ...criteria }) => database.querySales(key, criteria),
  salesStats: ({ database }, { key }) => database.salesStats(key),
  movesQuery: ({ database }, { key, ...criteria }) => database.queryMoves(key, criteria),
};

/**
 * Everything that is stored. Accounts are whole or, for all but the administrator, missing: a list without its
 * passwords would lock everybody out once it is written back.
 */
function exported(context: HostContext): Entries {
  const entries = withoutCustomerBalances(context.database.entries());
  if (signedInUser(context)?.role === "admin") return entries;
  const { [SETUP_ADMIN_KEY]: _admin, [USERS_KEY]: _staff, ...rest } = entries;
  return rest;
}

function answer(context: HostContext, request: StoreRequest): StoreAnswer {
  return answered(context, () => {
    const operation = Object.hasOwn(operations, request.op) ? operations[request.op] : undefined;
    if (!operation) throw new Refusal("The shop's store does not know this request.");
    checkStoreRequest(context, request);
    return (operation as (context: HostContext, request: StoreRequest) => unknown)(context, request);
  });
}

/** The store's answers carry every failure's own sentence; a fault is noted as well. */
function answered<Value>(
  context: HostContext,
  work: () => Value,
): { ok: true; value: Value } | { ok: false; error: string } {
  try {
    return { ok: true, value: work() };
  } catch (error) {
    if (!(error instanceof Refusal)) context.log.error("The store could not answer a request.", error);
    return { ok: false, error: error instanceof Error ? error.message : String(error) };
  }
}

/** The screens' road to the shop's stored data. */
export const storeMethods: HostSide<StoreChannel, HostContext> = { request: answer, requestAsync: answer };

/** The shop's fiscal settings and documents. */
export const fbrMethods: HostSide<FbrChannel, HostContext> = {
  request: (context, input) =>
    answered(context, () => {
      const command = fbrCommandSchema.parse(input);
      return command.op === "save" ? context.database.fbr.save(command.settings) : context.database.fbr.status();
    }),
};
