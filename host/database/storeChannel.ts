/*
 * Answers the screens' requests for stored data and fiscal matters. A store request is looked up
 * by its operation, checked against the signed-in account, and only then passed to the database.
 * Both channels run their work through answered, which turns a thrown error into an answer with a
 * sentence, so callers get a result object in either case.
 */
import type { HostSide } from "../../shared/bridge/channel";
import type { FbrChannel } from "../../shared/bridge/fbrChannel";
import type {
  StoreAnswer,
  StoreChannel,
  StoreOperation,
  StoreOperations,
  StoreRequest,
} from "../../shared/bridge/storeChannel";
import { LAZY_KEYS } from "../../shared/records/storageKeys";
import { Refusal } from "../../shared/refusal";
import { checkStoreRequest, entriesInReach, readableEntries, readableText } from "../access/accountKeys";
import type { HostContext } from "../context";
import { withoutCustomerBalances } from "./engine/wholeSets";
import { fbrCommandSchema } from "./fiscal/fbrSchema";

/** Under this marker the screens' old store in the browser is taken over once. */
const HANDOVER = "web_view_store_v1";

/**
 * Ties each operation to its own request and value types, so an operation of the channel without
 * an entry below doesn't compile. Where the value may be undefined, the entry needn't return
 * anything.
 */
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
  restore: ({ database }, { entries }) => database.restore(entries),
  // An export holds only the entries within the account's reach, and customer balances are taken
  // out before that selection.
  export: (context) => entriesInReach(context, withoutCustomerBalances(context.database.entries())),
  migrate: (context, { entries }) => context.database.migrate(entriesInReach(context, entries), HANDOVER),
  // The lazy keys are left out of the entries and named separately, so the page can tell a list
  // not sent from one that doesn't exist.
  preload: (context) => ({
    entries: readableEntries(context, context.database.entries(false, new Set(LAZY_KEYS), true)),
    lazy: [...LAZY_KEYS],
  }),
  saveImage: ({ database }, { dataUrl }) => database.media.save(dataUrl),
  // The key selects the list; all other fields of the request are passed on as criteria.
  salesQuery: ({ database }, { key, ...criteria }) => database.querySales(key, criteria),
  salesStats: ({ database }, { key }) => database.salesStats(key),
  movesQuery: ({ database }, { key, ...criteria }) => database.queryMoves(key, criteria),
};

function answer(context: HostContext, request: StoreRequest): StoreAnswer {
  return answered(context, () => {
    // Looks at own properties only: an op such as "toString" would otherwise find a function that
    // every object inherits.
    const operation = Object.hasOwn(operations, request.op) ? operations[request.op] : undefined;
    // SQLite takes a list that holds one key for the key itself, but no check of a key's name does.
    const isKnown = operation && (!("key" in request) || typeof request.key === "string");
    if (!isKnown) throw new Refusal("The shop's store does not know this request.");
    // Has to come before the operation, so that a refused write has changed nothing.
    checkStoreRequest(context, request);
    // The lookup loses the link between an operation and its request type, hence the cast.
    return (operation as (context: HostContext, request: StoreRequest) => unknown)(context, request);
  });
}

/** What SQLite says of these in its own words helps nobody at a till. */
const PLAIN_SENTENCES: Record<string, string> = {
  SQLITE_FULL: "Nothing was saved, because the disk of this PC is full. Free some space and try again.",
  SQLITE_BUSY: "Nothing was saved, because another task of the shop is writing. Try again in a moment.",
};

/** The store's answers carry every failure's own sentence; a fault is noted as well. */
function answered<Value>(
  context: HostContext,
  work: () => Value,
): { ok: true; value: Value } | { ok: false; error: string } {
  try {
    // The work has to be synchronous: a promise would count as a success here, and its later
    // rejection would escape the catch.
    return { ok: true, value: work() };
  } catch (error) {
    // A refusal is an expected answer, so it isn't logged as a fault.
    if (!(error instanceof Refusal)) context.log.error("The store could not answer a request.", error);
    const { code, message } = error as Error & { code?: string };
    // A full disk, for example, gives SQLITE_FULL and so the sentence about the disk. An error
    // without a listed code keeps its own message.
    return { ok: false, error: PLAIN_SENTENCES[code ?? ""] ?? message };
  }
}

/** The screens' road to the shop's stored data. */
export const storeMethods: HostSide<StoreChannel, HostContext> = { request: answer, requestAsync: answer };

/** The shop's fiscal settings and documents. */
export const fbrMethods: HostSide<FbrChannel, HostContext> = {
  request: (context, input) =>
    answered(context, () => {
      // Parsing happens inside answered, so malformed input also comes back as an error answer
      // instead of being thrown at the caller.
      const command = fbrCommandSchema.parse(input);
      return command.op === "save" ? context.database.fbr.save(command.settings) : context.database.fbr.status();
    }),
};
