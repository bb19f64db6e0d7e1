import type { ShopAnswer, ShopCommand } from "../bridge/shopCommands";
import type { LedgerParty } from "../records/ledger";
import type { Purchase } from "../records/purchase";
import type { SettingKey } from "../records/storageKeys";
import type { ListKey, RecordKey, StorageKey, Stored, StoredLists } from "../records/stored";
import type { StoredTexts } from "../records/storedValues";
import { isSetting, isTextSetting, settingOf, type TextSetting } from "../settings/settingOf";
import type { ListChanges, StagedChange, WholeValues } from "./writes";

/** The lists of which a single record can be asked for, however old it is: a screen knows the latest stock moves alone. */
export type FindableKey = Exclude<RecordKey, "pos_stock_moves">;

/**
 * The part of a list that an event needs. A PC and the shop server both answer each of them; the server never reads the
 * history of a whole shop for one.
 */
export type Part =
  /** All that can count from a business day on at this counter. Of what is no sale, older records may be among them. */
  | { readonly of: "pos_completed_orders" | "pos_returns" | "pos_cash_txns" | "pos_expenses"; readonly since: string }
  /**
   * The returns of a bill, the one whose credit it was paid with, and those of this counter whose exchange still waits. An
   * empty number finds what came back without a bill.
   */
  | { readonly of: "pos_returns"; readonly bill: string }
  /** The movements that one stock change has made, by its id. */
  | { readonly of: "pos_stock_moves"; readonly change: string }
  /** All movements of the phones and the like on a bill, by its number: of every row that has their serial numbers. */
  | { readonly of: "pos_stock_moves"; readonly unitsOn: string }
  /** The purchases that have a say in what the goods of this one cost. */
  | { readonly of: "pos_purchases"; readonly costing: Purchase }
  | { readonly of: "pos_ledger_txns"; readonly account: Account }
  /** The account of the customer who was entered on a form. */
  | { readonly of: "pos_ledger_txns"; readonly enteredOn: string };

export interface Account {
  readonly party: LedgerParty;
  readonly id: string | number | undefined;
}

/**
 * What an event reads: a whole key (of sales the last 90 days), one record of a list by its id, a part of a list, a
 * setting that is kept as a plain text, the highest number that a purchase has, or the greatest business date among the
 * bills that this PC has made itself: answered only where nobody has closed a day for a month. The text of any other
 * setting tells whether somebody has ever chosen it.
 */
export type Question =
  | Exclude<StorageKey, keyof StoredTexts | "pos_stock_moves">
  | readonly [FindableKey, id: unknown]
  | Part
  | { readonly lastDayOf: "own bills" }
  | { readonly lastNumberOf: "purchases" }
  | { readonly text: keyof StoredTexts | SettingKey };

export type Questions = Readonly<Record<string, Question>>;

/** What is stored, by the names of the questions. `undefined`: nothing is. A setting always has its usual value. */
export type Answers<Asked> = {
  [Name in keyof Asked]:
    | (Asked[Name] extends readonly [infer Key extends FindableKey, unknown]
        ? StoredLists[Key]
        : Asked[Name] extends { readonly of: infer Key extends ListKey }
          ? readonly StoredLists[Key][]
          : Asked[Name] extends { readonly text: string } | { readonly lastDayOf: string }
            ? string
            : Asked[Name] extends { readonly lastNumberOf: string }
              ? number
              : Stored<Asked[Name] & StorageKey>)
    | (Asked[Name] extends SettingKey | { readonly text: TextSetting } ? never : undefined);
};

/** All that an event writes, stored together or not at all, and what its caller learns. */
export interface EventPlan<Answer> {
  changes?: ListChanges;
  sets?: WholeValues;
  /** What waits at the store already, as the screens are to see it. `changes` has what has become different since. */
  staged?: StagedChange;
  answer: Answer;
}

type OnlyKnown<Known, Given> = Exclude<keyof NonNullable<Given>, keyof Known> extends never ? unknown : never;
/** Nothing fits this where a plan names a key that does not exist: TypeScript lets that pass in what functions return. */
type KnownKeys<Plan> = Plan extends { changes?: infer Changes; sets?: infer Sets }
  ? OnlyKnown<ListChanges, Changes> & OnlyKnown<WholeValues, Sets>
  : unknown;

/** Something that happens in a shop, such as a sale, and the one place that says what it writes. */
export interface ShopEvent<Request, Answer, Asked extends Questions = Questions> {
  /** What it has to read. */
  asks(request: Request): Asked;
  /**
   * What it writes, worked out from what is stored at that moment; fails with the sentence for the cashier. A request
   * that is stored already is answered without writing anything: a second press does nothing twice, and so is a write
   * recognised whose answer was lost.
   */
  plan(request: Request, stored: Answers<Asked>, now: Date): EventPlan<Answer>;
  /** How a shop with several counters does it: the command to its server. Without it, the event stays on this PC. */
  inShop?: {
    command(request: Request, stored: Answers<Asked>): ShopCommand;
    /** What the caller learns, from the server's answer. */
    answer(result: ShopAnswer, request: Request): Answer;
  };
}

/** Whoever has read the answers, no event sees a setting without its usual value. */
function withUsualSettings<Asked extends Questions>(asked: Asked, stored: Answers<Asked>): Answers<Asked> {
  const settings = Object.entries(asked).flatMap(([name, question]) => {
    const text = typeof question === "object" && "text" in question ? question.text : undefined;
    const key = text ?? question;
    return isSetting(key) && (!text || isTextSetting(key)) ? [[name, settingOf(key, stored[name])]] : [];
  });
  return settings.length > 0 ? { ...stored, ...Object.fromEntries(settings) } : stored;
}

/** Defines an event; the types of its parts follow from `asks` and `plan`. */
export function shopEvent<Request, const Asked extends Questions, Plan extends EventPlan<unknown>>(
  event: Omit<ShopEvent<Request, Plan["answer"], Asked>, "plan"> & {
    plan(request: Request, stored: Answers<Asked>, now: Date): Plan & KnownKeys<Plan>;
  },
): ShopEvent<Request, Plan["answer"], Asked> {
  const { inShop } = event;
  const seen = (request: Request, stored: Answers<Asked>) => withUsualSettings(event.asks(request), stored);
  return {
    ...event,
    plan: (request, stored, now) => event.plan(request, seen(request, stored), now),
    ...(inShop && {
      inShop: { ...inShop, command: (request, stored) => inShop.command(request, seen(request, stored)) },
    }),
  };
}
