import type { AddedProducts } from "../../../shared/bridge/counterChannel";
import { isUnderWay } from "../../../shared/bridge/shopCommands";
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

/** An import on its way to the shop server. Each command has an id: one that is sent again is taken once. */
export interface ShopImport {
  left: readonly ProductCommand[];
  saved: readonly ProductCommand[];
  /** What stays as it was, in sentences. */
  refused: readonly string[];
}

/** All that a checked file brings: new products, and where `replaces` names fields, what it says anew of the others. */
export async function shopImport(planned: PlannedProducts, replaces?: ReadonlySet<string>): Promise<ShopImport> {
  const begun = { left: planned.commands, saved: [], refused: [] };
  if (!replaces) return begun;
  const [newest, suppliers] = await Promise.all([sharedRowsAsync("pos_variants"), sharedRowsAsync("pos_suppliers")]);
  const changes = await inPieces(changedProducts(planned, { newest, suppliers }, replaces));
  return { ...begun, left: [...begun.left, ...changes] };
}

/** Sends the products one after another. `onProgress` hears how far it is: from there it can go on after a failure. */
export async function importShopProducts(
  { left, saved, refused }: ShopImport,
  onProgress: (now: ShopImport) => void,
): Promise<ShopImport> {
  const stop = (failure: unknown): never => {
    const isUnheard = failure instanceof Unconfirmed || isUnderWay(failure);
    const reason = isUnheard ? "The shop server did not answer." : desktopMessage(failure, "Something went wrong.");
    throw new Refusal(
      `Import stopped after ${howMany(saved.length, "product")}. ${reason} Press Import again to go on: nothing comes in twice.`,
    );
  };
  while (left.length > 0) {
    const { saved: count, refused: refusal } = await sendPiece(left.slice(0, PIECE)).catch(stop);
    saved = [...saved, ...left.slice(0, count)];
    left = left.slice(count);
    const next = refusal && OF_ONE_PRODUCT.includes(refusal.code) ? left[0] : undefined;
    if (refusal && next) {
      refused = [...refused, sentenceFor(next, refusal)];
      left = left.slice(1);
    }
    onProgress({ left, saved, refused });
    if (refusal && !next) stop(new Refusal(refusal.error, refusal.code));
  }
  return { left, saved, refused };
}

async function sendPiece(products: readonly ProductCommand[]): Promise<AddedProducts> {
  const edits: Awaited<ReturnType<typeof withPicture>>[] = [];
  for (const product of products) {
    try {
      edits.push(await withPicture(product));
    } catch (failure) {
      // The next piece begins with it.
      if (edits.length > 0) break;
      if (failure instanceof Refusal) return { saved: 0, refused: { error: failure.message, code: "UNREADABLE" } };
      throw failure;
    }
  }
  return sendNewProducts(edits).catch((failure: unknown) => {
    // Nobody knows what arrived: the same products again are taken once.
    if (failure instanceof Unconfirmed) return sendNewProducts(edits);
    throw failure;
  });
}

function sentenceFor(
  { product: { name }, sourceProduct }: ProductCommand,
  { error, code }: NonNullable<AddedProducts["refused"]>,
): string {
  const reason =
    code === CHANGED_MEANWHILE ? "it was changed meanwhile. Import the file again to change it, too." : error;
  return `"${name}" ${sourceProduct ? "stays as it was" : "stays out"}: ${reason}`;
}
