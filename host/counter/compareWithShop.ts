import { itemFields } from "../../shared/catalogue/itemFields";
import { formatDateTime } from "../../shared/day/dateText";
import { sameId } from "../../shared/ids";
import { isolated } from "../../shared/isolated";
import { howMany } from "../../shared/money/grouped";
import { money } from "../../shared/money/money";
import { rupees } from "../../shared/money/rupees";
import type { StoredRecord } from "../../shared/records/common";
import type { DayCloseRecord } from "../../shared/records/dayClose";
import type { ProductHeader, Variant } from "../../shared/records/product";
import { sharedKeys } from "../../shared/records/storageKeys";
import type { StorageKey } from "../../shared/records/stored";
import type { HostContext } from "../context";
import { isAllOwn } from "../database/place";
import { askPanel } from "../shopServer/program/askProgram";
import { billsWithTakenNumbers, hasOldestBill } from "./compareBills";
import { findLost, type Lost } from "./lostRecords";
import { ownBackupOfShop } from "./ownBackup";
import type { ServerLink } from "./serverLink";

type Database = HostContext["database"];

/** By these a PC shows that it has the records of a shop. */
const KNOWN_BY = ["pos_products", "pos_customers", "pos_suppliers"] as const;
const PAGE = 20_000;
const MOST_NAMED = 3;
/** Of what has to be entered again: afterwards no list has it. */
const MOST_TO_ENTER = 10;

/** Whether anything here would go when the shop is copied. Nobody misses a customer who was tried out and deleted. */
export const hasRecords = (database: Database): boolean =>
  sharedKeys("later").some((key) => database.queries.counterWork.someIds(key, 1).length > 0) ||
  sharedKeys("first").some((key) => recordsIn(database, key).some(({ deletedAt }) => !deletedAt));

const recordsIn = <Row = StoredRecord>(database: Database, key: StorageKey) =>
  JSON.parse(database.get(key) ?? "[]") as Row[];

/**
 * How everything comes into the shop of a server PC, which may have sold for years, or whose owner may have entered a new shop's
 * goods before the server was ready. Whose drawer the cash of several PCs lies in is known only to their backup; once a day was
 * closed here, that one would lose what was done on credit since.
 */
function howToBringIn({ database }: HostContext): string {
  const { note } = database.queries.counterWork;
  const restored = note("shop") && note("fromBackup");
  const closes = JSON.parse(database.get("pos_day_closes") ?? "[]") as DayCloseRecord[];
  const isOfBackup = restored && !closes.some(({ closedAt = "" }) => closedAt > restored);
  const [what, press] = isOfBackup
    ? [`the backup of ${formatDateTime(restored)}, from which this PC was restored`, "Choose backup and preview"]
    : ["what this PC has", "Preview data prepared in Data Import"];
  return ` To have everything in the shop, cancel and bring in ${what}: Settings → System, “Bring existing shop data”, “${press}”.`;
}

const PUT_RIGHT =
  "If an expense or a payment from before the backup was corrected or removed on this PC since, do that again after connecting.";

interface Comparison {
  /** The records here are those of the server's shop, if from another day. */
  isSameShop: boolean;
  /** What a person has to know before this PC becomes a counter of it. */
  question?: string;
}

/** Whether this PC has the records of the server's shop, and what of them would stay behind. */
export async function compareWithShop(context: HostContext, link: ServerLink): Promise<Comparison> {
  const { database } = context;
  const { note } = database.queries.counterWork;
  const state = note("state");
  const isServer = state?.isServer === true;
  // It was restored from a backup of this shop, or has brought its own records in.
  const isOfShop = state?.shop !== undefined && note("shop")?.id === state.shop;
  const isMaker = ownBackupOfShop(context) !== undefined;

  const differences = isOfShop && !isServer && !isMaker ? NO_NEWS : await compareGoods(database, link, isMaker);
  const { strangers, hasAllNames, isShopEmpty, isMoreThere } = differences;
  const isProved = isMaker || isOfShop || hasAllNames || (isServer && !isAllOwn(context));
  // A branch may have begun with a copy of the shop. The server PC has no other shop than its own.
  const isSameShop = isProved || (isServer && (await hasOldestBill(database, link)));
  if (!isSameShop) {
    return {
      isSameShop,
      question: whatStays(database, strangers) + (isShopEmpty && isServer ? howToBringIn(context) : ""),
    };
  }
  const taken = await billsWithTakenNumbers(database, link);
  const lost = await findLost(context, link, { isJoining: true, taken });
  const question = whatJoins(differences, lost, { isServer, isMaker });
  const canBringIn =
    question !== "" && isServer && (isShopEmpty || (!isMoreThere && (await canTakeItsPlace(context, lost))));
  return { isSameShop, question: question + (canBringIn ? howToBringIn(context) : "") };
}

/**
 * Whether what this PC has can take the place of the whole shop, of which nothing may be missing here. With the backup of a
 * shared shop alone, the open days of its other counters come in.
 */
async function canTakeItsPlace(context: HostContext, { records }: Lost): Promise<boolean> {
  const { note, soldHere } = context.database.queries.counterWork;
  if (note("shop") !== undefined) return false;
  const lacking = records.filter(({ list }) => list === "pos_completed_orders").length;
  const { canMakeRoom } = await askPanel(context, "server", { op: "canMakeRoom", bills: soldHere().bills - lacking });
  return canMakeRoom;
}

/** For records of another shop. */
function whatStays(database: Database, strangers: readonly string[]): string {
  const { bills, paisa } = database.queries.counterWork.soldHere();
  const sold = `${bills === 1 ? "1 bill" : `${bills} bills`} for ${rupees(paisa / 100)}`;
  return (
    `${strangers.length > 0 ? notInShop(strangers) : "The records of this PC are not in the shop database."} If you go on, ` +
    `all that was entered here stays in a safety backup on this PC${bills > 0 ? `, with ${sold}: the shop doesn't count them` : ""}.`
  );
}

/**
 * For records of this very shop, which was brought in before some of them were entered or changed. The server PC has no other
 * shop, so that its bills alone are no question.
 */
function whatJoins(
  { strangers, packs, repriced }: Differences,
  { records, bills }: Lost,
  { isServer, isMaker }: { isServer: boolean; isMaker: boolean },
): string {
  const lacking = [...strangers, ...packs];
  const found: string[] = [];
  if (lacking.length > 0) found.push(notInShop(lacking, MOST_TO_ENTER));
  if (repriced.length > 0) found.push(pricesText(repriced));
  const others = records.length - bills.length;
  if (others > 0) {
    const entries = howMany(others, "entry", "entries");
    const also = found.length > 0 ? "also " : "";
    found.push(`The shop ${also}lacks ${entries} of this PC, such as bills on credit, payments and purchases.`);
  }
  if (isServer && found.length === 0) return "";
  const next: string[] = [];
  if (bills.length > 0) {
    const sum = rupees(money(bills.reduce((all, { total }) => all + total, 0)));
    next.push(`${howMany(bills.length, "cash bill")} of this PC for ${sum} will be added to the shop.`);
  }
  if (lacking.length + repriced.length > 0) next.push("Write down what is named here: afterwards no list has it.");
  if (found.length > 0) next.push(`Enter ${bills.length > 0 ? "everything else" : "it"} again after connecting.`);
  return [...found, next.join(" "), isMaker && PUT_RIGHT].filter(Boolean).join("\n\n");
}

/** The newer price can be either, so that people need both. */
function pricesText(repriced: Differences["repriced"]): string {
  const [{ name, prices } = { name: "", prices: "" }, ...others] = repriced;
  if (others.length === 0) return `${quoted(name)} has another price there than on this PC${prices && `: ${prices}`}.`;
  const named = repriced.slice(0, MOST_TO_ENTER).map((each) => `${quoted(each.name)} ${each.prices}`.trim());
  const more = repriced.length - MOST_TO_ENTER;
  if (more > 0) named.push(`${more} more`);
  return `${repriced.length} articles have another price there than on this PC: ${named.join("; ")}.`;
}

const quoted = (name: string) => `“${isolated(name)}”`;

const notInShop = (names: readonly string[], most = MOST_NAMED) =>
  `${listed(names, most)} of this PC ${names.length === 1 ? "is" : "are"} not in the shop database.`;

function listed(names: readonly string[], most: number): string {
  const named = names.slice(0, most).map(quoted);
  if (names.length > most) named.push(`${names.length - most} more`);
  return new Intl.ListFormat("en").format(named);
}

/** What of this PC the shop has not, or has otherwise. */
interface Differences {
  /** Goods and people. */
  strangers: string[];
  /** Sizes and batches of goods that the shop has. */
  packs: string[];
  /** Goods that are sold at another price there. */
  repriced: { name: string; prices: string }[];
  /** The shop has all goods and people of this PC, which has some. */
  hasAllNames: boolean;
  isShopEmpty: boolean;
  /** The shop has goods or people that were never on this PC. */
  isMoreThere: boolean;
}

/** Of a PC that was restored from a backup of the shop: whatever differs was changed there. */
const NO_NEWS: Differences = {
  ...{ strangers: [], packs: [], repriced: [] },
  ...{ hasAllNames: true, isShopEmpty: false, isMoreThere: true },
};

/**
 * Two shops number their records alike, so that the names count too. A shop that has come from here may only have given
 * somebody another name since.
 */
async function compareGoods(database: Database, link: ServerLink, isFromHere: boolean): Promise<Differences> {
  const strangers = new Map<string, string>();
  const here = new Map<string, StoredRecord>();
  for (const key of KNOWN_BY) {
    for (const record of recordsIn(database, key)) {
      here.set(`${key} ${record.id}`, record);
      if (!record.deletedAt) strangers.set(nameOf(key, record), String(record.name));
    }
  }
  const all = strangers.size;
  const packs = new Map(recordsIn<Variant>(database, "pos_variants").map((pack) => [String(pack.id), pack]));
  const repriced = new Map<Variant, Variant>();
  let isShopEmpty = true;
  let isMoreThere = false;
  for (let after = 0, more = true; more; ) {
    const page = await link.ask("feed", { part: "shop", after, limit: PAGE });
    for (const { key, id, data } of page.rows) {
      if (!data) continue;
      if (key === "pos_variants") {
        const [pack, known] = [packs.get(String(id)), JSON.parse(data) as Variant];
        if (!pack || !sameId(pack.productId, known.productId)) continue;
        packs.delete(String(id));
        if (pricesOf(pack) !== pricesOf(known)) repriced.set(pack, known);
      } else if (isKnownBy(key)) {
        isShopEmpty = false;
        const [own, known] = [here.get(`${key} ${id}`), JSON.parse(data) as StoredRecord];
        isMoreThere ||= !own;
        strangers.delete(nameOf(key, own && isFromHere && isSameEntry(own, known) ? own : known));
      }
    }
    ({ more, revision: after } = page);
  }
  const products = new Map(recordsIn<ProductHeader>(database, "pos_products").map((product) => [product.id, product]));
  /** Of goods that both have: of the others the name is enough. */
  const labelsOf = (pack: Variant): string[] => {
    const product = products.get(pack.productId);
    if (!product || product.deletedAt || pack.deletedAt || strangers.has(nameOf("pos_products", product))) return [];
    return [`${product.name} ${itemFields(product, pack, "").variantLabel}`.trim()];
  };
  return {
    strangers: [...strangers.values()],
    packs: [...packs.values()].flatMap(labelsOf),
    repriced: [...repriced].flatMap(([pack, there]) =>
      labelsOf(pack).map((name) => ({ name, prices: differentPrice(pack, there) })),
    ),
    hasAllNames: all > 0 && strangers.size === 0,
    isShopEmpty,
    isMoreThere,
  };
}

/** Nothing where it differs for dealers or on credit alone. */
const differentPrice = ({ price: here }: Variant, { price: there }: Variant): string =>
  here === there ? "" : `${rupees(there)}, here ${rupees(here)}`;

/** What the pack is sold for: at the counter, to dealers and on credit. */
const pricesOf = ({ price, discount, attributes }: Variant) =>
  [price, discount, attributes?.wholesale_price, attributes?.udhaar_price].map((amount) => Number(amount) || 0).join();

/** Whether it was entered once, whatever its name is now. What is new here and there can have the same number by chance. */
const isSameEntry = (one: StoredRecord, other: StoredRecord) =>
  ["formId", "createdAt", "phone"].some((sign) => one[sign] && one[sign] === other[sign]);

const isKnownBy = (key: string) => KNOWN_BY.some((list) => list === key);
const nameOf = (key: string, { id, name }: { id?: unknown; name?: unknown }) => `${key} ${id} ${name}`;
