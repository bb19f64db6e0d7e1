/*
 * Answers what the screens ask of the shop's stored data and of its fiscal settings. A store
 * request is first matched against its schema, then waits for staged rows where needsUnwritten
 * says so, then passes checkStoreRequest, and only then reaches its entry in the operations table.
 * Results and thrown errors both become an answer with an ok flag, through answered and failed.
 * The load stream writes staged rows out before it sends the shop, and the fiscal requests have a
 * schema of their own but share the same handling of errors.
 */
import type { HostSide } from "../../../shared/bridge/channel";
import type { FbrChannel } from "../../../shared/bridge/fbrChannel";
import type {
  StoreAnswer,
  StoreChannel,
  StoreOperation,
  StoreOperations,
  StoreRequest,
} from "../../../shared/bridge/storeChannel";
import { LAZY_KEYS } from "../../../shared/records/storageKeys";
import { Refusal } from "../../../shared/refusal";
import {
  entriesInReach,
  readableEntries,
  readableText,
  restorableEntries,
  visibleEntries,
} from "../../access/accountKeys";
import { mayChangeRights } from "../../access/rights";
import { restoreBackup, restoreOverShop } from "../../backup/restoreBackup";
import type { HostContext } from "../../context";
import { copyAfter, savePatch, withoutOthersSeries } from "../../counter/savePatch";
import { withoutCustomerBalances } from "../../database/engine/wholeSets";
import { fbrCommandSchema } from "../../database/fiscal/fbrSchema";
import { isCounter } from "../../database/place";
import { needsUnwritten, writeStaged } from "../../database/writeStaged";
import { faultReason } from "../../faultReason";
import { refuseWhileUpgrading } from "../../shopServer/upgradeState";
import { checkSetting, checkStoreRequest } from "./checkStoreRequest";
import { sendShop } from "./shopLoad";
import { storeRequestSchema } from "./storeRequestSchema";

/** Under this marker the screens' old store in the browser is taken over once. */
const HANDOVER = "web_view_store_v1";

/**
 * Ties each op to its own request and value types, so that a new op in StoreOperations does not
 * compile until it has a handler here. Where the value may be undefined the handler is typed as
 * void, which lets it return whatever the database call gives.
 */
type Operations = {
  [Op in StoreOperation]: (
    context: HostContext,
    request: StoreOperations[Op]["request"],
  ) => undefined extends StoreOperations[Op]["value"]
    ? void
    : StoreOperations[Op]["value"] | Promise<StoreOperations[Op]["value"]>;
};

const operations: Operations = {
  get: (context, { key }) => readableText(context, key, context.database.get(key, true)),
  // A screen holds the last 90 days of the sales and stock moves: whatever it sends of them is added to the others.
  set: ({ database }, { key, value }) => database.setManyFromApp({ [key]: value }),
  setMany: ({ database }, { entries }) => database.setManyFromApp(entries),
  remove: ({ database }, { key }) => database.remove(key),
  keys: ({ database }) => database.keys(),
  stage: ({ database }, { batch, changes }) => database.staged.keep(batch, changes),
  // A large change comes in two steps: stage lays its rows aside under a batch name, and a patch
  // that names the batch in staged brings them in. A patch without staged is complete in itself
  // and goes straight to savePatch.
  patch(context, { staged, ...request }) {
    if (!staged) return savePatch(context, request);
    // Its records were laid aside before the upgrade began.
    refuseWhileUpgrading(context, ["pos_products"]);
    const { database } = context;
    // Accepting the batch and saving the rest of the patch share one transaction, so a throw from
    // savePatch also undoes the acceptance.
    const answers = database.transaction(() => {
      database.staged.accept(staged, request.changes);
      return savePatch(context, request);
    });
    // Started only after the transaction is through, and not awaited: the answer goes back while
    // the rows are still being written. Whoever depends on them waits for writeStaged, as answer
    // and load do.
    writeStaged(context).catch(() => {});
    return answers;
  },
  restore(context, { entries, exportedAt, shopId, shopName }) {
    const values = restorableEntries(context, entries);
    const shop = shopId ? { id: shopId } : undefined;
    // Away from the counter the restore goes to restoreOverShop, which also gets the id and name
    // of the shop that the backup came from. Without a shopId it gets undefined for the shop, not
    // an object with an empty id.
    if (!isCounter(context)) return restoreOverShop(context, values, { exportedAt, shop }, shopName);
    return copyAfter(context, () => restoreBackup(context, withoutOthersSeries(context, values), { exportedAt }));
  },
  export: (context) => visibleEntries(context, withoutCustomerBalances(context.database.entries())),
  migrate: (context, { entries }) => context.database.migrate(entriesInReach(context, entries), HANDOVER),
  preload: (context) => ({
    entries: readableEntries(context, context.database.entries(new Set(LAZY_KEYS), true)),
    lazy: [...LAZY_KEYS],
  }),
  saveImage: ({ database }, { dataUrl }) => database.media.save(dataUrl),
  salesQuery: ({ database }, { key, ...criteria }) => database.querySales(key, criteria),
  salesPage: ({ database }, { key, ...wanted }) => database.salesPage(key, wanted),
  salesSums: ({ database }, { key, ...filter }) => database.salesSums(key, filter),
  salesStats: ({ database }, { key }) => database.salesStats(key),
  lastBillDay: ({ database }, { key }) => database.lastBillDay(key),
  movesQuery: ({ database }, { key, ...criteria }) => database.queryMoves(key, criteria),
};

/**
 * Chooses only how a fault is worded, not who may ask. An op that is missing here is taken for a
 * write, and its faults begin with NOT_SAVED.
 */
const READS: ReadonlySet<StoreOperation> = new Set([
  "get",
  "keys",
  "export",
  "preload",
  "salesQuery",
  "salesPage",
  "salesSums",
  "salesStats",
  "lastBillDay",
  "movesQuery",
]);
const NOT_SAVED = "Nothing was saved";
const NOT_READ = "The shop's data could not be read";

function answer(context: HostContext, input: unknown): StoreAnswer | Promise<StoreAnswer> {
  const { success, data: request } = storeRequestSchema.safeParse(input);
  if (!success) return { ok: false, error: "The shop's store does not know this request." };
  const failure = READS.has(request.op) ? NOT_READ : NOT_SAVED;
  const perform = () => {
    // The check runs inside perform, thus after any wait for writeStaged, so it judges the request
    // by the data that the operation itself will meet. When it throws, the operation does not run.
    checkStoreRequest(context, request);
    // TypeScript cannot see that the op and the handler belong together, hence the cast. The
    // schema has already matched the fields to the op.
    const operation = operations[request.op] as (context: HostContext, request: StoreRequest) => unknown;
    return operation(context, request);
  };
  const given = answered(context, failure, () =>
    needsUnwritten(context, request) ? writeStaged(context).then(perform) : perform(),
  );
  // The try in answered has ended by the time a promise settles, so a rejection has to be turned
  // into an answer here. Without this step the caller would get ok: true with a promise as its
  // value.
  if (!given.ok || !(given.value instanceof Promise)) return given;
  // A restore whose long histories are still in the backup file, or a list that is still being written.
  return given.value.then(
    (value) => ({ ok: true, value }),
    (error) => failed(context, failure, error),
  );
}

/** The store's answers carry every refusal's own sentence. A fault is noted, and `failure` begins what is said of it. */
function answered<Value>(
  context: HostContext,
  failure: string,
  work: () => Value,
): { ok: true; value: Value } | { ok: false; error: string } {
  try {
    return { ok: true, value: work() };
  } catch (error) {
    return failed(context, failure, error);
  }
}

function failed(context: HostContext, failure: string, error: unknown): { ok: false; error: string } {
  // A refusal is an expected outcome: its message goes out unchanged and nothing is logged.
  if (error instanceof Refusal) return { ok: false, error: error.message };
  context.log.error("The store could not answer a request.", error);
  const reason = faultReason(error);
  // Where nobody at the PC can help, the screens say in their own words what they could not do.
  return { ok: false, error: reason ? `${failure}, because ${reason}` : "" };
}

async function* load(context: HostContext): AsyncGenerator<Uint8Array> {
  try {
    await writeStaged(context);
    yield* sendShop(context);
  } catch (error) {
    // A stream has no answer object to return, so the failure goes out as one line of JSON with a
    // line break. It may follow parts of the shop that were already sent.
    yield Buffer.from(`${JSON.stringify(failed(context, NOT_READ, error))}\n`);
  }
}

/** The screens' road to the shop's stored data. */
export const storeMethods: HostSide<Omit<StoreChannel, "load">, HostContext> & { load: typeof load } = {
  request: answer,
  requestAsync: answer,
  load,
};

/** The shop's fiscal settings and documents. */
export const fbrMethods: HostSide<FbrChannel, HostContext> = {
  request: (context, input) =>
    answered(context, NOT_SAVED, () => {
      // Here parse throws on a wrong shape, and answered turns that into a logged fault. In
      // answer, safeParse gives an unknown request a fixed sentence instead.
      const command = fbrCommandSchema.parse(input);
      if (command.op === "status") return context.database.fbr.status();
      // Until there are accounts, whoever sets the shop up writes its settings.
      if (!mayChangeRights(context)) checkSetting(context, "pos_fbr_settings", JSON.stringify(command.settings));
      return context.database.fbr.save(command.settings);
    }),
};
