import type { ShopAnswer } from "../../../shared/bridge/shopCommands";
import {
  assertBarcodeChanges,
  barcodeKey,
  type CodedVariant,
  correctedBarcode,
  hasNewCode,
} from "../../../shared/catalogue/barcodes";
import { catalogueItem } from "../../../shared/catalogue/catalogueItem";
import type { HeaderFields, VariantFields } from "../../../shared/catalogue/editedRecords";
import { packLike, packsLike, packToFill } from "../../../shared/catalogue/newPack";
import { codesOf, generateProductBarcode, UsedCodes } from "../../../shared/catalogue/productCodes";
import { localDay } from "../../../shared/day/businessDay";
import { STOCK_LEFT, saveProduct } from "../../../shared/events/product";
import { removeVariants } from "../../../shared/events/productRemoval";
import { addVariants } from "../../../shared/events/productVariants";
import { wholePaisa } from "../../../shared/money/money";
import type { Complete } from "../../../shared/records/common";
import type { ProductHeader, Variant } from "../../../shared/records/product";
import { Refusal } from "../../../shared/refusal";
import type { SentProduct } from "../../../shared/shopServer/commandSchema";
import type { ShopTurn } from "./shopTurn";

type SentPack = SentProduct["variants"][number];

/** Saves a product of the shared catalogue with its packs. `image` is the reference of the picture that came along. */
export async function editProduct(shop: ShopTurn, command: SentProduct, image: string): Promise<ShopAnswer> {
  if (!shop.caller.account.isAdmin && isDelivered(command)) return addDelivered(shop, command);
  shop.requireAdmin();
  const variants = await shop.records("pos_variants");
  const storedPack = ({ record }: SentPack) =>
    record.expectedRevision === null ? undefined : variants.find(({ id }) => String(id) === record.id);
  for (const { record } of command.variants) {
    if (record.expectedRevision === null) continue;
    await shop.expect("pos_variants", record.id, record.expectedRevision, "This product");
  }
  const archived = command.variants.filter((pack) => pack.archived);
  const kept = command.variants.filter((pack) => !pack.archived);
  if (kept.length > 0) await saveKept(shop, command, kept, { image, variants, storedPack });
  if (archived.length > 0) await archive(shop, archived.map(storedPack));
  return {};
}

/** Whether a product that there is only gets packs whose stock is still to come, as from a purchase that is entered. */
const isDelivered = ({ sourceProduct, product, variants }: SentProduct): boolean =>
  sourceProduct !== null &&
  product.id === sourceProduct.id &&
  variants.every(
    ({ record, openingStockMilli, archived }) =>
      record.expectedRevision === null && openingStockMilli === 0 && !archived,
  );

/**
 * New batches and units from whoever enters purchases. What they sell for, and all that their product says, is the
 * administrator's to decide: it is as with the pack that they are like.
 */
async function addDelivered(shop: ShopTurn, { requestId, product: { id }, variants: sent }: SentProduct) {
  shop.requireFeature("Purchases", "create", "edit");
  const product = await shop.record("pos_products", id);
  if (!product || product.deletedAt) throw new Refusal("This product no longer exists.");
  const variants = await shop.records("pos_variants");
  const ofProduct = variants.filter(({ productId }) => productId === product.id);
  const newCode = codeMaker(sent, variants, Number(shop.text("pos_label_codes_from")));
  const packs = sent.map((pack) => {
    const { barcode, costPaisa, attributes } = pack.record;
    const like = likeSent(pack, product, ofProduct);
    const codes = correctedBarcode(undefined, barcode || newCode());
    return {
      pack,
      before: undefined,
      fields: packLike(like, { ...codes, cost: costPaisa / 100, attributes }, localDay(shop.now)),
    };
  });
  await checkBarcodes(shop, packs, variants);
  const added = { formId: requestId, productId: product.id, variants: packs.map(({ fields }) => fields) };
  await shop.perform(addVariants, added, { edits: ["pos_variants"] });
  return {};
}

/** The stored pack of which a sent one is another batch or unit. */
function likeSent({ record }: SentPack, product: ProductHeader, ofProduct: readonly Variant[]): Variant {
  const asItem = (variant: Variant) => catalogueItem(product, variant, { packName: "" });
  const item = asItem({ attributes: record.attributes } as Variant);
  const packs = item.batch || item.expiry || item.serial ? ofProduct.map(asItem) : [];
  // Of used and new phones, only the price tells which somebody has pointed at.
  const picked = item.serial ? packs.filter(({ price }) => wholePaisa(price) === record.pricePaisa) : [];
  const like =
    packToFill(packsLike(item, picked)) ??
    packToFill(packsLike(item, packs)) ??
    // The model came by quantity so far.
    packToFill(packsLike({ ...item, serial: "" }, packs));
  const stored = ofProduct.find(({ id }) => id === like?.id);
  if (stored) return stored;
  throw new Refusal(
    `The shop has no other batch or unit of this ${product.name}. Only the administrator can add it.`,
    "NOT_ALLOWED",
  );
}

async function saveKept(
  shop: ShopTurn,
  { requestId, sourceProduct, product: sent, supplierName }: SentProduct,
  packs: readonly SentPack[],
  stored: { image: string; variants: readonly Variant[]; storedPack(pack: SentPack): Variant | undefined },
): Promise<void> {
  const product = sourceProduct ? await productOf(shop, sourceProduct) : undefined;
  const { supplierId, ...named } = await supplierOf(shop, supplierName, product);
  // A counter of an older version doesn't send every field: what is stored of it stays.
  const header: Required<HeaderFields> = {
    name: sent.name,
    category: sent.category,
    brand: sent.brand,
    description: sent.description,
    image: stored.image,
    supplierId,
    taxRate: sent.taxRateBasisPoints === null ? null : sent.taxRateBasisPoints / 100,
    status: sent.active ? "Active" : "Inactive",
    attributes: sent.attributes,
  };
  const newCode = codeMaker(packs, stored.variants, Number(shop.text("pos_label_codes_from")));
  const edited = packs.map((pack) => {
    const before = stored.storedPack(pack);
    return { pack, before, fields: packFields(pack, before, newCode) };
  });
  await checkBarcodes(shop, edited, stored.variants);
  await shop.perform(
    saveProduct,
    {
      formId: requestId,
      product,
      // A pack that gets a product of its own.
      variantOnly: sourceProduct !== null && sent.expectedRevision === null,
      before: product ?? header,
      header: { ...header, ...named },
      saved: edited.flatMap(({ before, fields }) => (before ? [{ id: before.id, before, fields }] : [])),
      added: edited.flatMap(({ pack, before, fields }) =>
        before ? [] : [{ shopId: pack.record.id, stock: pack.openingStockMilli / 1000, fields }],
      ),
      removedIds: [],
      userName: shop.user,
    },
    { edits: ["pos_products", "pos_variants"] },
  );
}

async function productOf(
  shop: ShopTurn,
  { id, expectedRevision }: NonNullable<SentProduct["sourceProduct"]>,
): Promise<ProductHeader | undefined> {
  await shop.expect("pos_products", id, expectedRevision, "This product");
  return shop.record("pos_products", id);
}

/** A name that is no supplier of the shop stays with the product as it is. */
async function supplierOf(shop: ShopTurn, name: string, product: ProductHeader | undefined) {
  if (!name) return { supplierId: null };
  const suppliers = await shop.records("pos_suppliers");
  const named = suppliers.filter((supplier) => supplier.name === name && !supplier.deletedAt);
  const supplier = named.find(({ id }) => id === product?.supplierId) ?? named[0];
  return supplier ? { supplierId: supplier.id } : { supplierId: null, supplierName: name };
}

function packFields(
  { record }: SentPack,
  before: Variant | undefined,
  newCode: () => string,
): Complete<VariantFields & Pick<Variant, "quantityStepMilli">> {
  return {
    ...correctedBarcode(before, record.barcode || before?.barcode || newCode()),
    price: record.pricePaisa / 100,
    cost: before && wholePaisa(before.cost) === record.costPaisa ? before.cost : record.costPaisa / 100,
    discount: record.discountPaisa / 100,
    lowStockLimit: record.lowStockMilli / 1000,
    status: record.active ? "Active" : "Inactive",
    attributes: record.attributes,
    quantityStepMilli: record.quantityStepMilli,
  };
}

/** Makes codes for packs that come without one. Few do, and only then all codes of the shop are looked at. */
function codeMaker(packs: readonly SentPack[], variants: readonly Variant[], from?: number): () => string {
  let used: UsedCodes | undefined;
  return () => {
    used ??= new UsedCodes([...codesOf(variants), ...packs.map(({ record }) => record.barcode)], from);
    return generateProductBarcode({}, used);
  };
}

/** Refuses a new code that another product has. The whole catalogue is looked through only where there is one. */
async function checkBarcodes(
  shop: ShopTurn,
  edited: readonly { pack: SentPack; before: Variant | undefined; fields: VariantFields }[],
  variants: readonly Variant[],
): Promise<void> {
  const incoming: CodedVariant[] = edited.map(({ pack, before, fields: { sku, barcode } }, place) => ({
    // A new pack has no id yet; it only has to differ from all others.
    id: before?.id ?? -1 - place,
    name: pack.record.name,
    sku,
    barcode,
  }));
  if (!edited.some(({ before }, place) => hasNewCode(before, incoming[place] as CodedVariant))) return;
  const wanted = new Set(incoming.flatMap(({ sku, barcode }) => [barcodeKey(sku), barcodeKey(barcode)]));
  const isWanted = (code: string) => wanted.has(barcodeKey(code));
  const holders = variants.filter(({ sku, barcode }) => isWanted(sku) || (barcode !== sku && isWanted(barcode)));
  const stored: CodedVariant[] = [];
  for (const holder of new Set([...edited.flatMap(({ before }) => before ?? []), ...holders])) {
    const product = await shop.record("pos_products", holder.productId);
    stored.push({ ...holder, name: String(product?.name ?? "") });
  }
  try {
    assertBarcodeChanges(stored, incoming);
  } catch (error) {
    throw error instanceof Refusal ? new Refusal(error.message, "BARCODE_IN_USE") : error;
  }
}

async function archive(shop: ShopTurn, packs: readonly (Variant | undefined)[]): Promise<void> {
  const variants = packs.filter((pack) => pack !== undefined);
  if (variants.some(({ stock }) => stock > 0)) throw new Refusal(STOCK_LEFT, "STOCK_LEFT");
  const removal = { id: shop.caller.requestId, at: shop.now.toISOString(), userName: shop.user };
  await shop.perform(
    removeVariants,
    { ...removal, variantIds: variants.map(({ id }) => id) },
    { edits: ["pos_products", "pos_variants"] },
  );
}
