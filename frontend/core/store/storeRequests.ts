import type {
  ShopLoad,
  StoreAnswer,
  StoreOperation,
  StoreOperations,
  StoreRequest,
} from "../../../shared/bridge/storeChannel";
import { Refusal } from "../../../shared/refusal";
import "../bridge";
import { LOST_ANSWER } from "../../../shared/bridge/greeting";

type Fields<Op extends StoreOperation> = StoreOperations[Op]["request"];
type Value<Op extends StoreOperation> = StoreOperations[Op]["value"];

function channel() {
  if (!window.posData) throw new Error("The shop's data is only there in the shop's own window.");
  return window.posData;
}

function answered<Value>(answer: StoreAnswer): Value {
  if (!answer.ok) throw new Refusal(answer.error, answer.code);
  return answer.value as Value;
}

/** Whether a request failed without an answer, so that what it should have written may be stored. */
export function isAnswerLost(error: unknown): boolean {
  return !(error instanceof Refusal) || error.code === LOST_ANSWER;
}

/** Asks the host's store and blocks the screen until it has answered. */
export function askStore<Op extends StoreOperation>(op: Op, fields: Fields<Op>): Value<Op> {
  return answered<Value<Op>>(channel().request({ op, ...fields } as StoreRequest));
}

/** Asks the host's store; fails with the host's sentence when it refuses. */
export async function askStoreAsync<Op extends StoreOperation>(op: Op, fields: Fields<Op>): Promise<Value<Op>> {
  return answered<Value<Op>>(await channel().requestAsync({ op, ...fields } as StoreRequest));
}

/** Asks for everything that a page holds from its start on; the large lists follow where the bridge sends them apart. */
export async function askForShop(stage: string): Promise<ShopLoad> {
  const store = channel();
  if (!store.load) return { ...(await askStoreAsync("preload", { stage })), following: [], lists: [] };
  return answered(await store.load());
}
