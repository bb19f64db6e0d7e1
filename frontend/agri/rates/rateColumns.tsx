/*
 * Builds the columns of the rate list from what the user may do and wants to see. Cells with an
 * input read the typed text by the row's key and send changes back through `type`, so the texts
 * live in `Rates` and not in the table. Columns that do not apply stand as `false` in the list and
 * are dropped at the end, which keeps the order of the rest readable in one place.
 */
import { grouped } from "../../../shared/money/grouped";
import { rupees } from "../../core/text/rupees";
import { type Column, classes, LongText, NumberField, type useScansKeptOut } from "../../kit";
import { orDash } from "../registers/registerText";
import { isAboveNotified, type RateRow, singleRate } from "./rateRows";
import type { Rates } from "./useRates";

interface Options {
  rates: Rates;
  mayEdit: boolean;
  withStock: boolean;
  /** Enter saves all rates: a scanned code must not be one of them. */
  keepScansOut: ReturnType<typeof useScansKeptOut>;
}

/** Fertilizer: the government says what it may cost at most. */
const hasNotifiedRate = ({ kind }: RateRow) => kind === "Khaad";

export function rateColumns({ rates, mayEdit, withStock, keepScansOut }: Options): Column<RateRow>[] {
  const { typed, type, save } = rates;
  // Tells the inputs of different rows apart by label, as their visible labels are hidden. An
  // empty pack leaves no trailing blank.
  const about = ({ name, pack }: RateRow) => [name, pack].filter(Boolean).join(" ");
  const columns: (Column<RateRow> | false)[] = [
    {
      key: "category",
      title: "Category",
      width: "8rem",
      gives: true,
      cell: ({ category }) => <LongText>{orDash(category)}</LongText>,
    },
    { key: "name", title: "Product", cell: ({ name }) => <LongText>{name}</LongText> },
    {
      key: "pack",
      title: "Pack",
      width: "8rem",
      gives: true,
      cell: ({ pack }) => <LongText>{orDash(pack)}</LongText>,
    },
    { key: "kind", title: "Kind", width: "4.5rem", cell: ({ kind }) => kind },
    {
      key: "notified",
      title: "Notified",
      width: "6.5rem",
      right: true,
      // A notified price of 0 is shown like a missing one.
      cell: ({ notified }) => (notified ? rupees(notified) : "—"),
    },
    mayEdit && {
      key: "newNotified",
      title: "New notified",
      width: "7.5rem",
      right: true,
      // Other kinds get a dash, so no notified rate can be typed for them in this table.
      cell: (row) =>
        hasNotifiedRate(row) ? (
          <NumberField
            hideLabel
            label={`New notified rate of ${about(row)}`}
            value={typed[row.key]?.notified ?? ""}
            onChange={(notified) => type(row.key, { notified })}
            className="control-sm"
          />
        ) : (
          "—"
        ),
    },
    withStock && {
      key: "stock",
      title: "Stock",
      width: "5rem",
      right: true,
      cell: ({ stock }) => grouped(stock),
    },
    {
      key: "rate",
      title: "Rate",
      width: "6.5rem",
      right: true,
      cell: (row) => <strong>{rateText(row)}</strong>,
    },
    mayEdit && {
      key: "newRate",
      title: "New rate",
      width: "7.5rem",
      right: true,
      // The capture handler runs before the plain key handler, so a scan can be held back before
      // its Enter reaches `save`. Enter saves everything typed so far, not just this row.
      cell: (row) => {
        // A newly typed notified rate takes the place of the stored one: with 4,300 notified, a
        // rate of 4,400 is marked, until 4,500 is typed as the new notified rate. The mark is a
        // warning; the cell still accepts the rate.
        const isHigh = isAboveNotified(row, typed[row.key]);
        return (
          <NumberField
            hideLabel
            label={`New rate of ${about(row)}`}
            title={isHigh ? "Above the notified rate" : undefined}
            value={typed[row.key]?.rate ?? ""}
            onChange={(rate) => type(row.key, { rate })}
            onKeyDownCapture={keepScansOut}
            onKeyDown={(event) => event.key === "Enter" && save()}
            className={classes("control-sm", isHigh && "control-bad")}
          />
        );
      },
    },
  ];
  // The comparison with `false` also narrows the type, so the result holds nothing but columns.
  return columns.filter((column) => column !== false);
}

function rateText(row: RateRow): string {
  const rate = singleRate(row);
  // Tests for undefined and not for a falsy value, so that a rate of 0 is shown as an amount and
  // not as "varies".
  return rate === undefined ? "varies" : rupees(rate);
}
