import { barcodeKey } from "../catalogue/barcodes";
import { MAKERS_CODE } from "../catalogue/batches";
import { godownOf } from "../catalogue/godown";
import { highestId } from "../catalogue/highestId";
import type { OtherName } from "../catalogue/import/replacedProducts";
import { FIRST_BASE, highestBase } from "../catalogue/productCodes";
import type { CustomerDetails } from "../events/customer";
import type { Answers, Questions } from "../events/event";
import type { SupplierFields } from "../events/supplier";
import type { ListChanges, WholeValues } from "../events/writes";
import { phoneKey } from "../phoneKey";
import type { Complete } from "../records/common";
import type { Customer, Supplier } from "../records/party";
import type { ProductHeader, Variant } from "../records/product";
import type { StockMove } from "../records/stock";
import { Refusal } from "../refusal";
import { normalizeSearch } from "../searchText";
import { assertSameBusiness, type BackupData, backupRows } from "./backupDocument";

/** What is taken from another shop's backup. Stock comes with products alone. */
export interface TransferOptions {
  products: boolean;
  customers: boolean;
  suppliers: boolean;
  stock: boolean;
}

/** What a transfer has to know of this shop. */
export const TRANSFER_DATA = {
  businessType: { text: "biz_type" },
  products: "pos_products",
  variants: "pos_variants",
  customers: "pos_customers",
  suppliers: "pos_suppliers",
  categories: "pos_categories",
  brands: "pos_brands",
  codesFrom: "pos_label_codes_from",
} as const satisfies Questions;

export type TransferData = Answers<typeof TRANSFER_DATA>;

/** How many records a transfer adds, and how many it leaves out. */
export interface TransferCounts {
  products: number;
  variants: number;
  customers: number;
  suppliers: number;
  skipped: number;
}

export interface TransferPlan {
  changes: ListChanges;
  sets: WholeValues;
  counts: TransferCounts;
  /** Goods that are left out because another article has their code here. */
  otherNames: readonly OtherName[];
}

/** Works out what another shop's backup adds to this one. `at` is the time that the new records bear. */
export function planBackupTransfer(
  current: TransferData,
  incoming: BackupData,
  options: TransferOptions,
  at: string,
): TransferPlan {
  assertSameBusiness({ biz_type: current.businessType ?? "" }, incoming);
  const rowsOf = <Key extends "pos_customers" | "pos_suppliers">(key: Key, isWanted: boolean) =>
    isWanted ? backupRows(incoming, key) : [];
  const suppliers = newParties(current.suppliers, rowsOf("pos_suppliers", options.suppliers));
  const customers = newParties(current.customers, rowsOf("pos_customers", options.customers));
  const goods = options.products ? newGoods(current, incoming, suppliers.ids, options.stock, at) : NO_GOODS;
  const categories = optionNames("pos_categories", current.categories);
  const brands = optionNames("pos_brands", current.brands);
  const products = goods.products.map((product) => ({
    ...product,
    category: categories.spelled(product.category),
    brand: brands.spelled(product.brand),
  }));
  return {
    changes: {
      pos_suppliers: { upsert: suppliers.added.map((row) => newSupplier(row, at)) },
      pos_customers: { upsert: customers.added.map((row) => newCustomer(row, at)) },
      pos_products: { upsert: products },
      pos_variants: { upsert: goods.variants },
      pos_stock_moves: { upsert: goods.moves },
    },
    sets: {
      pos_categories: categories.grown(),
      pos_brands: brands.grown(),
      pos_label_codes_from: goods.variants.length > 0 ? codesBehind(incoming, current.codesFrom) : undefined,
    },
    counts: {
      products: products.length,
      variants: goods.variants.length,
      customers: customers.added.length,
      suppliers: suppliers.added.length,
      skipped: suppliers.skipped + customers.skipped + goods.skipped,
    },
    otherNames: goods.otherNames,
  };
}

/** The labels of a scale have room for no higher code. */
const HIGHEST_SCALE_CODE = 99_999;
const ROOM_FOR_CODES = 1_000;

/** Where this shop's new codes begin, so that the next articles of both shops get different ones. */
function codesBehind(incoming: BackupData, own = 0): number | undefined {
  const codes = backupRows(incoming, "pos_variants").flatMap(({ sku, barcode }) => [sku, barcode]);
  const highest = highestBase(codes, String(HIGHEST_SCALE_CODE).length);
  const theirs = [highest, Number(incoming.pos_label_codes_from) || 0].filter((code) => code <= HIGHEST_SCALE_CODE);
  const next = Math.max(FIRST_BASE - 1, ...theirs) + ROOM_FOR_CODES;
  return next > own && next <= HIGHEST_SCALE_CODE ? next : undefined;
}

/** New records stay this far below the highest number there is. */
const ROOM_FOR_IDS = 1_000_000;

function idsAfter(records: readonly { id: unknown }[]): () => number {
  let last = highestId(records, 0);
  if (last > Number.MAX_SAFE_INTEGER - ROOM_FOR_IDS) {
    throw new Refusal("This shop needs support before importing more records.");
  }
  return () => {
    last += 1;
    return last;
  };
}

/** The parties of a backup that this shop doesn't know by their phone numbers, with ids of its own. */
function newParties<Party extends Customer | Supplier>(own: readonly Party[] = [], rows: readonly Party[]) {
  const known = new Map<string, number>();
  for (const { id, phone, deletedAt } of own) if (!deletedAt && phoneKey(phone)) known.set(phoneKey(phone), id);
  const nextId = idsAfter(own);
  const added: Party[] = [];
  /** Who stands here for each of the backup's. */
  const ids = new Map<string, number>();
  for (const row of rows) {
    const phone = phoneKey(row.phone);
    if (row.deletedAt || !textOf(row.name).trim() || !phone) continue;
    const id = known.get(phone) ?? nextId();
    if (!known.has(phone)) added.push({ ...row, id });
    known.set(phone, id);
    ids.set(String(row.id), id);
  }
  return { added, ids, skipped: rows.length - added.length };
}

const textOf = (value: unknown): string => String(value ?? "");

const partyDetails = ({ id, name, phone, email, address, city, status }: Customer | Supplier, at: string) => ({
  id,
  name: textOf(name),
  phone: textOf(phone),
  email: textOf(email),
  address: textOf(address),
  city: textOf(city),
  status: status === "Inactive" ? status : "Active",
  createdAt: at,
  updatedAt: at,
});

/** What the other shop has lent or owes stays there. */
const newCustomer = (row: Customer, at: string): Customer & Complete<CustomerDetails> => ({
  ...partyDetails(row, at),
  balance: 0,
  totalPurchases: 0,
  creditLimit: 0,
  cnic: row.cnic,
  village: row.village,
  crops: row.crops,
  acres: row.acres,
  dealer: row.dealer,
});

const newSupplier = (row: Supplier, at: string): Supplier & Complete<SupplierFields> => ({
  ...partyDetails(row, at),
  company: textOf(row.company),
  totalSupplied: 0,
});

interface NewGoods {
  products: ProductHeader[];
  variants: Variant[];
  moves: StockMove[];
  skipped: number;
  otherNames: OtherName[];
}
const NO_GOODS: NewGoods = { products: [], variants: [], moves: [], skipped: 0, otherNames: [] };

/** The goods of a backup whose codes this shop doesn't have. */
function newGoods(
  { products: ownProducts = [], variants: ownVariants = [] }: TransferData,
  incoming: BackupData,
  supplierIds: ReadonlyMap<string, number>,
  bringsStock: boolean,
  at: string,
): NewGoods {
  const products = new Map<string, ProductHeader>();
  for (const product of backupRows(incoming, "pos_products")) {
    if (products.has(String(product.id))) throw new Refusal("Duplicate product ids in backup.");
    products.set(String(product.id), product);
  }
  const used = new Set(ownVariants.flatMap(codesOf));
  const ownNames = namesByCode(ownProducts, ownVariants);
  const otherNames: OtherName[] = [];
  const nextProductId = idsAfter(ownProducts);
  const nextVariantId = idsAfter(ownVariants);
  const added = new Map<ProductHeader, ProductHeader>();
  const variants: Variant[] = [];
  const rows = backupRows(incoming, "pos_variants");
  for (const row of rows) {
    const product = products.get(String(row.productId));
    if (!product) throw new Refusal("A backup variant has no matching product. Nothing was imported.");
    const codes = codesOf(row);
    const isUsable = !row.deletedAt && !product.deletedAt && textOf(product.name).trim() !== "" && codes.length > 0;
    const inShop = isUsable && codes.map((code) => ownNames.get(code)).find(Boolean);
    if (inShop && normalizeSearch(inShop) !== normalizeSearch(product.name)) {
      otherNames.push({ code: row.barcode || row.sku, inFile: product.name, inShop });
    }
    if (!isUsable || codes.some((code) => used.has(code))) continue;
    for (const code of codes) used.add(code);

    const header = added.get(product) ?? {
      ...ownFields(product),
      id: nextProductId(),
      supplierId: supplierIds.get(String(product.supplierId)) ?? null,
      image: usablePicture(product.image),
      createdAt: at,
      updatedAt: at,
    };
    added.set(product, header);
    const figures = figuresOf(row, product);
    const stock = bringsStock ? figures.stock : 0;
    variants.push({
      ...ownFields(row),
      ...figures,
      id: nextVariantId(),
      productId: header.id,
      stock,
      godownStock: godownOf({ stock, godownStock: Number(row.godownStock) }),
      createdAt: at,
      updatedAt: at,
    });
  }
  return {
    products: [...added.values()],
    variants,
    moves: variants.filter(({ stock }) => stock !== 0).map((variant) => openingMove(variant, at)),
    skipped: rows.length - variants.length,
    otherNames,
  };
}

/** The names of what is there, by the codes that each shop gives by itself. A maker's barcode is the same article anywhere. */
function namesByCode(products: readonly ProductHeader[], variants: readonly Variant[]): ReadonlyMap<string, string> {
  const names = new Map(products.map(({ id, name }) => [id, name]));
  const present = variants.filter(({ deletedAt }) => !deletedAt);
  return new Map(
    present.flatMap((variant) =>
      codesOf(variant).flatMap((code) => (MAKERS_CODE.test(code) ? [] : [[code, names.get(variant.productId) ?? ""]])),
    ),
  );
}

const codesOf = ({ barcode, sku }: Variant): string[] =>
  [...new Set([barcode, sku].map(barcodeKey))].filter((code) => code !== "");

/** A record without what tied it to its shop's server, or to a form or an import there. */
function ownFields<Row extends ProductHeader | Variant>({
  serverRevision: _revision,
  externalId: _id,
  importBatch: _batch,
  formId: _form,
  ...fields
}: Row) {
  return fields;
}

const PICTURE = /^(?:data:image\/|pos-media:\/\/image\/[0-9a-f]{64}\.(?:png|jpeg|webp|gif|avif)$)/;
const usablePicture = (image: unknown): string => (PICTURE.test(textOf(image)) ? textOf(image) : "");

const FIGURES = ["price", "cost", "discount", "stock", "lowStockLimit"] as const;

function figuresOf(variant: Variant, { name }: ProductHeader): Pick<Variant, (typeof FIGURES)[number]> {
  const figures = FIGURES.map((field) => {
    const stored = Number(variant[field] ?? 0);
    // What was sold there before it was entered is none of this shop's goods.
    const figure = field === "stock" ? Math.max(0, stored) : stored;
    if (!Number.isFinite(figure) || figure < 0) throw new Refusal(`Invalid ${field} for ${name}.`);
    return [field, figure];
  });
  return Object.fromEntries(figures);
}

const openingMove = ({ id, stock }: Variant, at: string): StockMove => ({
  id: `SM-backup-${id}-${at}`,
  date: at.slice(0, 10),
  productId: id,
  type: "opening",
  qty: stock,
  reason: "Opening stock from another backup",
  note: "",
  user: "Administrator",
  createdAt: at,
  updatedAt: at,
});

/**
 * An option list that grows by the names of new products. What this shop has already keeps its spelling: "tea" beside
 * "Tea" would be a category of its own in every list and report.
 */
function optionNames(key: string, own: readonly string[] = []) {
  if (!Array.isArray(own) || own.some((name) => typeof name !== "string")) throw new Refusal(`Invalid ${key} list.`);
  const plain = (name: unknown) => textOf(name).trim().toLowerCase();
  const names = new Map<string, string>(own.filter(plain).map((name) => [plain(name), name]));
  return {
    spelled(name: string): string {
      if (!plain(name)) return name;
      const known = names.get(plain(name)) ?? name;
      names.set(plain(name), known);
      return known;
    },
    /** Nothing when no name is new. */
    grown: (): readonly string[] | undefined => (names.size === own.length ? undefined : [...names.values()]),
  };
}
