import { useMemo, useState } from "react";
import type { Variant } from "../../../shared/records/product";
import { currentBusinessDay } from "../../core/providers/businessDayClient";
import type { Problems } from "../../kit";
import {
  asArrived,
  asCounted,
  dateWith,
  type EntryLine,
  emptyLine,
  isModelOpen,
  linesOfVariants,
  type PurchaseEntry,
  type ReceivedLine,
  selectPurchaseProduct,
  withGoods,
} from "./purchaseEntry";
import type { PurchaseGoods } from "./purchaseGoods";
import { type Scans, withModel, withScan } from "./withScan";

/** A field of the table: the cursor goes there once it is drawn. */
export interface Place {
  key: string;
  field: "item" | "cartons" | "qty" | "cost" | "batch" | "expiry" | "serials";
}

interface State {
  entry: PurchaseEntry;
  /** As the form was opened with it. */
  opened: PurchaseEntry;
  /** Stands below a complete last line, ready for the next item. It is no line until something is typed into it. */
  next: EntryLine;
  isDirty: boolean;
  problems: Problems<PurchaseEntry>;
  /** What the next scan is read by. */
  scans: Scans;
  place?: Place;
}

/** The line with its item, once the catalogue has it. */
const withNewItem = (line: EntryLine, goods: PurchaseGoods): EntryLine =>
  line.productId === null && goods.find(line.name) ? selectPurchaseProduct(line, line.name, goods) : line;

const isBlank = ({ name }: EntryLine) => !name.trim();

/** How the fields change what stands in the form. */
export interface EntryEdits {
  change(values: Partial<Omit<PurchaseEntry, "items">>, goods: PurchaseGoods): void;
  /** An item is being typed. With `before`, the line is again as it was before that. */
  changeItem(key: string, text: string, goods: PurchaseGoods, before?: EntryLine): void;
  /** An item was chosen. `before` is the line as it stood there when somebody came to it. */
  chooseItem(key: string, text: string, goods: PurchaseGoods, before: EntryLine): void;
  /** Lines whose item the catalogue didn't have get it once it does. */
  matchItems(goods: PurchaseGoods): void;
  changeLine(key: string, values: Partial<Pick<EntryLine, "qty" | "free" | "cost" | "batch" | "serials">>): void;
  addLine(): void;
  dropLine(key: string): void;
  /** Takes a scanned code in. */
  scan(code: string, goods: PurchaseGoods): void;
  /** Takes goods in as a size grid brings them. */
  receive(goods: readonly ReceivedLine[]): void;
  /** The line brings these new variants. */
  pointAt(key: string, variants: readonly Variant[]): void;
  goTo(place: Place): void;
}

/** What is being entered. Each edit settles the messages of its fields. */
export function usePurchaseEntry(opened: PurchaseEntry) {
  const [state, setState] = useState<State>(() => ({
    entry: opened,
    opened,
    next: emptyLine(),
    isDirty: false,
    problems: {},
    scans: {},
  }));

  // The same object all the time, so that a row is drawn anew only when it has changed itself.
  const edits = useMemo<EntryEdits>(() => {
    const edit = (next: (known: State) => Partial<State>) =>
      setState((known) => ({ ...known, isDirty: true, ...next(known) }));
    const editLines = (next: (lines: readonly EntryLine[], known: State) => readonly EntryLine[]) =>
      edit((known) => ({ entry: { ...known.entry, items: next(known.entry.items, known) } }));

    return {
      change: (values, goods) =>
        edit(({ entry, opened: before, problems }) => {
          const settled = Object.fromEntries(Object.keys(values).map((name) => [name, null]));
          const { status } = values;
          const date = status ? dateWith(status, entry, before, currentBusinessDay()) : entry.date;
          const hasArrived = before.status === "Pending" && status === "Received";
          const asNow = (line: EntryLine) => (hasArrived ? asArrived(line, goods) : asCounted(line));
          const items = status ? entry.items.map(asNow) : entry.items;
          return { entry: { ...entry, date, items, ...values }, problems: { ...problems, ...settled } };
        }),
      changeItem: (key, text, goods, before) => edit((known) => withItem(known, key, text, goods, before)),
      chooseItem: (key, text, goods, before) =>
        edit((known) => {
          const after = withItem(known, key, text, goods);
          const { items } = after.entry;
          const chosen = items.find((line) => line.key === key);
          if (!chosen) return after;
          const joined = isModelOpen(before) ? withModel(items, chosen, goods) : { items, line: chosen };
          return {
            ...after,
            entry: { ...after.entry, items: joined.items },
            place: afterItem(after.entry, joined.line),
          };
        }),
      matchItems: (goods) =>
        setState((known) => {
          const items = known.entry.items.map((line) => withNewItem(line, goods));
          return items.some((line, place) => line !== known.entry.items[place])
            ? { ...known, entry: { ...known.entry, items }, problems: { ...known.problems, items: null } }
            : known;
        }),
      changeLine: (key, values) =>
        editLines((lines) =>
          lines.map((line) => {
            if (line.key !== key) return line;
            return { ...line, ...values, ...(values.cost !== undefined && { typedCost: undefined }) };
          }),
        ),
      addLine: () =>
        edit(({ entry }) => {
          const line = emptyLine();
          return { entry: { ...entry, items: [...entry.items, line] }, place: { key: line.key, field: "item" } };
        }),
      scan: (code, goods) =>
        edit(({ entry, scans, problems }) => {
          const { items, ...after } = withScan(entry, scans, code, goods);
          const line = items.find(({ key }) => key === after.at);
          return {
            entry: { ...entry, items },
            scans: after,
            problems: { ...problems, items: null },
            ...(line && { place: afterItem(entry, line) }),
          };
        }),
      dropLine: (key) => editLines((lines) => lines.filter((line) => line.key !== key)),
      receive: (goods) =>
        edit(({ entry, problems }) => {
          const items = withGoods(entry.items, goods);
          const last = goods.at(-1);
          const line = items.findLast(({ productId, name }) => productId === last?.productId && name === last?.name);
          return {
            entry: { ...entry, items },
            problems: { ...problems, items: null },
            ...(line && { place: afterItem(entry, line) }),
          };
        }),
      pointAt: (key, variants) =>
        edit(({ entry }) => ({
          entry: {
            ...entry,
            items: entry.items.flatMap((line) => (line.key === key ? linesOfVariants(line, variants) : line)),
          },
          place: { key, field: "qty" },
        })),
      goTo: (place) => setState((known) => ({ ...known, place })),
    };
  }, []);

  const { entry, next } = state;
  const last = entry.items.at(-1);
  return {
    ...state,
    edits,
    /** The rows of the table: the lines, and the one that the next item goes into. */
    rows: last && isBlank(last) ? entry.items : [...entry.items, next],
    showProblems: (problems: State["problems"]) => setState((known) => ({ ...known, problems })),
    /** Nothing in the form is worth a question any more. */
    forget: () => setState((known) => ({ ...known, isDirty: false })),
  };
}

function withItem(
  { entry, next, problems, scans }: State,
  key: string,
  text: string,
  goods: PurchaseGoods,
  lineBefore?: EntryLine,
): Partial<State> & Pick<State, "entry"> {
  const isNext = key === next.key;
  const items = isNext ? [...entry.items, next] : entry.items;
  const changed = items.map((line) =>
    line.key === key ? (lineBefore ?? selectPurchaseProduct(line, text, goods)) : line,
  );
  const line = changed.find((each) => each.key === key);
  const isCleared = line?.name.trim() === "" && changed.length > 1 && changed.at(-1) === line;
  return {
    // A last line whose item was taken out again waits for the next one.
    entry: { ...entry, items: isCleared ? changed.slice(0, -1) : changed },
    next: isCleared ? { ...emptyLine(), key } : isNext ? emptyLine() : next,
    problems: text.trim() ? { ...problems, items: null } : problems,
    ...(line?.serials === "" && !lineBefore && { scans: { ...scans, asks: line } }),
  };
}

/** Who has chosen or scanned an item goes on with its quantity, or the number of each. */
const afterItem = ({ status }: PurchaseEntry, line: EntryLine): Place => ({
  key: line.key,
  field: isModelOpen(line) ? "item" : status === "Received" && line.serials !== undefined ? "serials" : "qty",
});
