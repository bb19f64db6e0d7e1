import type { ProductCommand } from "../../../shared/events/productCommand";
import { Refusal } from "../../../shared/refusal";
import { desktopMessage } from "../../core/desktopMessage";
import { inPieces } from "../../core/inPieces";
import { sendNewProducts, withPicture } from "../../core/shopServer/catalogueEdits";
import { Unconfirmed } from "../../core/store/performEvent";
import { sharedRowsAsync } from "../../core/store/storeClient";
import { howMany } from "../../core/text/format";
import { changedProducts } from "./changedProducts";
import type { PlannedProducts } from "./plannedProducts";

/** So many products are on their way together: sales go between them, and the progress is seen. */
const PIECE = 25;

const CHANGED_MEANWHILE = "REVISION_CONFLICT";
/** Why the shop server refuses one product, and would take the next one. */
const OF_ONE_PRODUCT: readonly (string | undefined)[] = [CHANGED_MEANWHILE, "BARCODE_IN_USE", "UNREADABLE"];

/**
 * All that a checked file brings to the shop server: its new products, and where `replaces` names fields, what it says anew of
 * the others.
 */
export async function shopCommands(
  planned: PlannedProducts,
  replaces?: ReadonlySet<string>,
): Promise<readonly ProductCommand[]> {
  if (!replaces) return planned.commands;
  const [newest, suppliers] = await Promise.all([sharedRowsAsync("pos_variants"), sharedRowsAsync("pos_suppliers")]);
  return [...planned.commands, ...(await inPieces(changedProducts(planned, { newest, suppliers }, replaces)))];
}

interface ShopImportOutcome {
  /** How many variants are new, and how many have changed. */
  added: number;
  updated: number;
  /** What has stayed as it was, in sentences. */
  refused: string[];
}

/**
 * Sends products to the shop server, one after another. After a failure the same ones can be sent again: what has arrived
 * is taken once. `onProgress` hears how many are done.
 */
export async function importShopProducts(
  commands: readonly ProductCommand[],
  onProgress?: (done: number) => void,
): Promise<ShopImportOutcome> {
  const left = [...commands];
  const saved: ProductCommand[] = [];
  const refused: string[] = [];
  const stop = (failure: unknown): never => {
    const reason = desktopMessage(failure, "the shop server has a problem").replace(/\.$/, "");
    throw new Refusal(
      `Import stopped after ${howMany(saved.length, "product")}: ${reason}. Press Import again to go on: nothing comes in twice.`,
    );
  };
  while (left.length > 0) {
    const answer = await sendPiece(left.slice(0, PIECE)).catch(stop);
    saved.push(...left.splice(0, answer.saved));
    if (answer.refused && !OF_ONE_PRODUCT.includes(answer.refused.code)) stop(new Refusal(answer.refused.error));
    const [next] = answer.refused ? left.splice(0, 1) : [];
    if (next && answer.refused) refused.push(sentenceFor(next, answer.refused));
    onProgress?.(saved.length + refused.length);
  }
  const variantsOf = (isNew: boolean) =>
    saved.reduce((sum, command) => sum + ((command.sourceProduct === null) === isNew ? command.variants.length : 0), 0);
  return { added: variantsOf(true), updated: variantsOf(false), refused };
}

async function sendPiece(products: readonly ProductCommand[]) {
  const edits = await Promise.all(products.map(withPicture));
  return sendNewProducts(edits).catch((failure: unknown) => {
    // Nobody knows what arrived: the same products again are taken once.
    if (failure instanceof Unconfirmed) return sendNewProducts(edits);
    throw failure;
  });
}

const sentenceFor = ({ product: { name } }: ProductCommand, { error, code }: { error: string; code?: string }) =>
  code === CHANGED_MEANWHILE
    ? `"${name}" stays as it was: it was changed meanwhile. Import the file again to change it, too.`
    : `"${name}" stays out: ${error}`;
