import { clampGodown } from "../catalogue/godown";
import { localDay, validBusinessDate } from "../day/businessDay";
import { customerCodeIndex } from "../events/customerCodes";
import { roundQty } from "../money/quantities";
import type { StoredRecord } from "../records/common";
import type { LedgerEntry, LedgerParty } from "../records/ledger";
import type { Customer, Supplier } from "../records/party";
import type { Variant } from "../records/product";
import type { StockMove } from "../records/stock";
import { Refusal } from "../refusal";
import type { RecordModule } from "./modules";
import { readNumber } from "./numberText";
import type { RowValues } from "./recordRowIssue";

/** What rows can name of the shop. */
interface NamedRecords {
  variants: readonly Variant[];
  customers: readonly Customer[];
  suppliers: readonly Supplier[];
}

/** What an import finds in the shop, and what it writes beside its records. */
export class ImportEffects {
  readonly at: string;
  readonly day: string;
  readonly ledger: LedgerEntry[] = [];
  readonly moves: StockMove[] = [];
  /** Variants with the stock that the rows before have added. */
  readonly stocked = new Map<string, Variant>();
  readonly #variants: ReadonlyMap<string, Variant>;
  readonly #parties: Readonly<Record<LedgerParty, ReadonlyMap<string, Customer | Supplier>>>;
  readonly #sellers: ReadonlyMap<string, Supplier>;
  readonly #customers: readonly Customer[];
  #coded: ReadonlyMap<string, Customer> | undefined;

  constructor({ variants, customers, suppliers }: NamedRecords, now: Date) {
    this.at = now.toISOString();
    this.day = localDay(now);
    this.#customers = customers;
    this.#variants = byIds(variants, ({ id }) => [id]);
    this.#parties = { customer: byIds(customers, ({ id }) => [id]), supplier: byIds(suppliers, ({ id }) => [id]) };
    this.#sellers = byIds(suppliers, ({ id, externalId }) => [id, externalId]);
  }

  variant(id = ""): Variant {
    const found = this.stocked.get(id) ?? this.#variants.get(id);
    if (!found || found.deletedAt) throw notFound("Variant ID", id);
    return found;
  }

  /** Whose account a row means: customers are also known by the code that the screens show. */
  party(kind: LedgerParty, id = ""): Customer | Supplier {
    const found = this.#parties[kind].get(id) ?? (kind === "customer" ? this.#customerWithCode(id) : undefined);
    if (!found || found.deletedAt) throw notFound("Party ID", id);
    return found;
  }

  #customerWithCode(code: string): Customer | undefined {
    if (!this.#coded) {
      const codes = customerCodeIndex(this.#customers);
      this.#coded = byIds(this.#customers, ({ id }) => [codes.get(String(id))]);
    }
    return this.#coded.get(code.toUpperCase());
  }

  /** Whom the goods of a purchase came from, also by the number in the old program. */
  seller(id = ""): Supplier {
    const found = this.#sellers.get(id);
    if (!found) throw notFound("Supplier ID", id);
    return found;
  }
}

const notFound = (what: string, id: string) => new Refusal(`${what} was not found${id && `: ${id}`}.`);

/** Records by each of their ids as text; the first one with an id has it. */
function byIds<Row>(records: readonly Row[], idsOf: (record: Row) => unknown[]): Map<string, Row> {
  const found = new Map<string, Row>();
  for (const record of records) {
    for (const id of idsOf(record)) if (id && !found.has(String(id))) found.set(String(id), record);
  }
  return found;
}

/** What each kind of record has beside what its row says and what all imported ones have. Fails for a row that fits nothing. */
type Completion = (values: RowValues, record: StoredRecord, effects: ImportEffects) => StoredRecord;

const COMPLETIONS: Readonly<Record<RecordModule, Completion>> = {
  Customers: party("customer"),
  Suppliers: party("supplier"),

  Sales: ({ time = "", subtotal, paymentMethod }, { total, tax = 0 }) => ({
    cashier: "",
    items: [],
    discount: 0,
    tax,
    subtotal: subtotal === undefined ? total : readNumber(subtotal),
    status: "completed",
    // A day alone is midnight in London, and so can be another day here.
    time: new Date(validBusinessDate(time) ? `${time}T12:00` : time).toISOString(),
    paymentMethod: paymentMethod || "Cash",
  }),

  Purchases({ id, supplierId }, { id: newId, total }, effects) {
    const supplier = effects.seller(supplierId);
    return {
      supplierId: supplier.id,
      supplier: supplier.name,
      invoice: id || newId,
      supplierInvoice: "",
      items: [],
      subtotal: total,
      totalCost: total,
      status: "Pending",
      paymentMode: "Credit",
    };
  },

  Stock({ productId, price }, { id, quantity, date }, effects) {
    const variant = effects.variant(productId);
    const qty = roundQty(Number(quantity));
    const stock = roundQty(variant.stock + qty);
    if (!(qty > 0 && Number.isFinite(stock))) throw new Refusal("Invalid stock quantity.");
    const { at } = effects;
    const entry = { productId: variant.id, qty, date: String(date || effects.day) };
    effects.stocked.set(String(variant.id), clampGodown({ ...variant, stock, updatedAt: at }));
    effects.moves.push({
      ...entry,
      id: `import-${id}`,
      type: "opening",
      reason: "Imported stock entry",
      note: "",
      user: "Administrator",
      createdAt: at,
      updatedAt: at,
    });
    return { ...entry, purchasePrice: readNumber(price) };
  },

  Ledger({ party: written = "", partyId, type = "" }, { amount }, effects) {
    const kind = written.toLowerCase() as LedgerParty;
    const signed = type.toLowerCase() === "out" ? Number(amount) : -Number(amount);
    return {
      party: kind,
      partyId: String(effects.party(kind, partyId).id),
      ...sides(signed),
      // The shop sums accounts by this one where a row has it.
      amount: signed,
      type: "opening",
      refNo: "",
    };
  },

  "Cash Book": ({ type = "", accountHead }) => ({
    direction: type.toLowerCase(),
    head: accountHead || "Other",
    method: "cash",
  }),
};

const sides = (amount: number) => ({ debit: Math.max(amount, 0), credit: Math.max(-amount, 0) });

/** A party's balance is what its account says: it begins with what the row says. */
function party(kind: LedgerParty): Completion {
  return ({ phone = "", balance }, { id }, { ledger, day, at }) => {
    const owed = readNumber(balance);
    if (owed !== 0) {
      ledger.push({
        id: `import-opening-${kind}-${id}`,
        party: kind,
        partyId: String(id),
        date: day,
        type: "opening",
        refNo: "tabular-import",
        description: "Imported opening balance",
        // The shop's claims are debits, its debts credits.
        ...sides(kind === "customer" ? owed : -owed),
        createdAt: at,
        updatedAt: at,
      });
    }
    return { phone, status: "Active", creditLimit: 0, balance: undefined };
  };
}

export function completeRecord(
  module: RecordModule,
  values: RowValues,
  record: StoredRecord,
  effects: ImportEffects,
): StoredRecord {
  return { ...record, ...COMPLETIONS[module](values, record, effects) };
}
