import type { ShopAnswer } from "../../../shared/bridge/shopCommands";
import type { PendingStockCommand } from "../../../shared/bridge/stockCommands";
import type { ShopAction } from "../../../shared/shopServer/commandSchema";
import { rupees } from "../text/rupees";

/** A change that was interrupted, as the shop server's answer to "status" names it. */
export interface PendingChange extends Partial<PendingStockCommand> {
  /** Of accounts and settings. */
  kind?: ShopAction["kind"];
  /** Of a sale on credit: whose it is, and what it comes to. */
  sale?: { customer?: string; total: number };
  /** Of a payment: whose it is, and how much. */
  payment?: { customer?: string; amount: number };
  /** Of purchases and suppliers. */
  invoice?: string;
}

/** What a screen works on with the shop server: which method takes its requests, what they change here, and its words. */
export interface ShopSubject {
  method: "customer" | "purchase" | "stock" | "catalogue";
  /** Loads what the other counters have changed; stock comes by itself. */
  refresh: "refresh" | "officeRefresh" | null;
  /** History comes in pages: so many are loaded at a time. */
  pages: number;
  words: {
    pending(change: PendingChange): string;
    checking: string;
    more: string;
    /** All is well; without it the panel hides then. */
    linked?: string;
    /** Stands below the panel, for everybody. */
    note?: string;
    recover: string;
    again: string;
    blocked: string;
    recovered: string;
    /** What else the change has done once it is recovered, or what somebody still has to do by hand. */
    outcome?(change: PendingChange, answer: ShopAnswer): string | undefined;
    statusFailed: string;
    refreshFailed: string;
    retryFailed: string;
  };
}

/** Whoever reads it enters the sum himself. */
export const unclaimedText = ({ supplier, amount }: { supplier: string; amount: number }, id: string): string =>
  `The goods are out of stock, but ${rupees(amount)} were not claimed from ${supplier}. ` +
  `Add the return ${id} to the supplier's ledger.`;

const CHANGES: Readonly<Record<ShopAction["kind"], string>> = {
  credit: "credit sale",
  billEdit: "bill edit",
  return: "return change",
  profile: "customer change",
  archive: "customer change",
  entry: "account entry",
  receive: "payment",
  editReceipt: "payment change",
  cancelReceipt: "payment cancellation",
  dayClose: "day close",
  expense: "expense change",
  office: "office change",
  taxPolicy: "tax change",
  shopSettings: "settings change",
  cashierPolicy: "permissions change",
};

/** By which the cashier knows whose goods not to scan again, and whose money not to enter again. */
function whose({ sale, payment }: PendingChange): string {
  if (sale) return ` to ${sale.customer ?? "a customer"} for ${rupees(sale.total)}`;
  return payment ? ` of ${rupees(payment.amount)} from ${payment.customer ?? "a customer"}` : "";
}

const ACCOUNT_WORDS: ShopSubject["words"] = {
  pending: (change) =>
    `A shop ${change.kind ? CHANGES[change.kind] : "change"}${whose(change)} needs recovery before another change.`,
  checking: "Checking shop records…",
  more: "Load remaining shop history to finish refreshing.",
  linked: "Customer accounts use the shared shop server.",
  recover: "Recover change",
  again: "Refresh accounts",
  blocked: "Refresh or recover customer accounts first.",
  recovered: "Customer account change recovered.",
  statusFailed: "Check customer recovery.",
  refreshFailed: "Customer accounts could not refresh.",
  retryFailed: "Recovery could not finish.",
};

const accounts: ShopSubject = {
  method: "customer",
  refresh: "refresh",
  pages: 50,
  words: ACCOUNT_WORDS,
};

const settingsOf = (linked: string): ShopSubject => ({
  ...accounts,
  words: { ...ACCOUNT_WORDS, linked, again: "Refresh settings" },
});

/** The catalogue has no status to ask for. */
const catalogue: ShopSubject = {
  method: "catalogue",
  refresh: null,
  pages: 0,
  words: { ...ACCOUNT_WORDS, linked: undefined, blocked: "Wait until the last change is saved." },
};

export const SHOP_SUBJECTS = {
  catalogue,
  accounts,
  taxes: settingsOf("Tax settings use the shared shop server."),
  settings: settingsOf("These settings apply to every counter through the shop server."),
  permissions: settingsOf("Cashier POS permissions use the shared shop server."),
  office: {
    ...accounts,
    refresh: "officeRefresh",
    words: {
      ...ACCOUNT_WORDS,
      linked: "Office records use the shared shop server.",
      note: "Office records are shared through the server administrator. Existing local records are preserved separately. Payroll records do not automatically post cash payments.",
      blocked: "Only the server administrator may change office records after refresh or recovery.",
    },
  },
  purchases: {
    method: "purchase",
    refresh: "refresh",
    pages: 1,
    words: {
      pending: ({ invoice }) => `${invoice} needs recovery. Recover it before saving another account change.`,
      checking: "Checking shared accounts…",
      more: "More shop account history is available. Load it to finish refreshing totals.",
      linked: "Purchases and supplier accounts use the shared shop server.",
      recover: "Recover account change",
      again: "Refresh accounts",
      blocked: "Refresh or recover shop purchases first.",
      recovered: "Shop account change recovered and recorded.",
      statusFailed: "Check shared account recovery before continuing.",
      refreshFailed: "Purchases could not be refreshed.",
      retryFailed: "Purchase recovery could not finish.",
    },
  },
  stock: {
    method: "stock",
    refresh: null,
    pages: 0,
    words: {
      pending: ({ type, reference }) =>
        `A stock ${type ?? "change"}${reference ? ` (${reference})` : ""} needs recovery. Recover it before saving another change.`,
      checking: "Checking stock recovery…",
      more: "",
      recover: "Recover stock change",
      again: "Check again",
      blocked: "Check or recover the pending stock change first.",
      recovered: "Stock change recovered and recorded.",
      outcome({ claim, requestId = "" }, { claimed }) {
        if (!claim) return undefined;
        return claimed === undefined
          ? unclaimedText(claim, requestId)
          : `The goods went back to ${claim.supplier}, from whom ${rupees(claimed)} are claimed for them.`;
      },
      statusFailed: "Stock recovery status is unavailable.",
      refreshFailed: "Stock recovery status is unavailable.",
      retryFailed: "Stock recovery could not finish.",
    },
  },
} satisfies Record<string, ShopSubject>;
