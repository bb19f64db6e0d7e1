import type { ShopAnswer } from "../../../shared/bridge/shopCommands";
import { assertBarcodeChanges, correctedBarcode } from "../../../shared/catalogue/barcodes";
import type { HeaderFields, VariantFields } from "../../../shared/catalogue/editedRecords";
import { codesOf, generateProductBarcode, UsedCodes } from "../../../shared/catalogue/productCodes";
import { STOCK_LEFT, saveProduct } from "../../../shared/events/product";
import { removeVariants } from "../../../shared/events/productRemoval";
import type { Supplier } from "../../../shared/records/party";
import type { ProductHeader, Variant } from "../../../shared/records/product";
import { Refusal } from "../../../shared/refusal";
import type { SentProduct } from "../../../shared/shopServer/commandSchema";
import type { ShopTurn } from "./shopTurn";

type SentPack = SentProduct["variants"][number];

/** Saves a product of the shared catalogue with its packs. `image` is the reference of the picture that came along. */
export async function editProduct(shop: ShopTurn, command: SentProduct, image: string): Promise<ShopAnswer> {
  shop.requireAdmin();
  const variants = (await shop.records("pos_variants")) as unknown as Variant[];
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

async function saveKept(
  shop: ShopTurn,
  { requestId, sourceProduct, product: sent, supplierName }: SentProduct,
  packs: readonly SentPack[],
  stored: { image: string; variants: readonly Variant[]; storedPack(pack: SentPack): Variant | undefined },
): Promise<void> {
  const product = sourceProduct ? await productOf(shop, sourceProduct) : undefined;
  const { supplierId, ...named } = await supplierOf(shop, supplierName, product);
  const header: HeaderFields = {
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
  const used = new UsedCodes(codesOf(stored.variants));
  const edited = packs.map((pack) => {
    const before = stored.storedPack(pack);
    return { pack, before, fields: packFields(pack, before, used) };
  });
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
  await checkBarcodes(shop, stored.variants);
}

async function productOf(
  shop: ShopTurn,
  { id, expectedRevision }: NonNullable<SentProduct["sourceProduct"]>,
): Promise<ProductHeader> {
  await shop.expect("pos_products", id, expectedRevision, "This product");
  return (await shop.record("pos_products", id)) as unknown as ProductHeader;
}

/** A name that is no supplier of the shop stays with the product as it is. */
async function supplierOf(shop: ShopTurn, name: string, product: ProductHeader | undefined) {
  if (!name) return { supplierId: null };
  const suppliers = (await shop.records("pos_suppliers")) as unknown as Supplier[];
  const named = suppliers.filter((supplier) => supplier.name === name && !supplier.deletedAt);
  const supplier = named.find(({ id }) => id === product?.supplierId) ?? named[0];
  return supplier ? { supplierId: supplier.id } : { supplierId: null, supplierName: name };
}

function packFields(
  { record }: SentPack,
  before: Variant | undefined,
  used: UsedCodes,
): VariantFields & Pick<Variant, "quantityStepMilli"> {
  const code = record.barcode || before?.barcode || generateProductBarcode({}, used);
  used.add(code);
  return {
    ...correctedBarcode(before, code),
    price: record.pricePaisa / 100,
    cost: record.costPaisa / 100,
    discount: record.discountPaisa / 100,
    lowStockLimit: record.lowStockMilli / 1000,
    status: record.active ? "Active" : "Inactive",
    attributes: record.attributes,
    quantityStepMilli: record.quantityStepMilli,
  };
}

async function checkBarcodes(shop: ShopTurn, before: readonly Variant[]): Promise<void> {
  const known = new Map(before.map((variant) => [variant.id, variant]));
  const variants = (await shop.records("pos_variants")) as unknown as Variant[];
  const products = (await shop.records("pos_products")) as unknown as ProductHeader[];
  const nameOf = ({ productId, sku }: Variant) => products.find(({ id }) => id === productId)?.name || sku;
  const written = variants.filter((variant) => known.get(variant.id) !== variant);
  try {
    assertBarcodeChanges(before, written, nameOf);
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
