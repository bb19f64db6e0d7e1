import { type KeyboardEvent, useState } from "react";
import { flushSync } from "react-dom";
import { money } from "../../../../shared/money/money";
import { Button, NumberField, Segments } from "../../../kit";
import { numberOf } from "../formChecks";
import type { VariantRow } from "../formTypes";
import { isLeaving } from "./isLeaving";

export interface ValuesForAll {
  cost: string;
  price: string;
  discount: string;
  discountType: "Rs" | "%";
  lowStock: string;
}

/** What a row takes of the values for all rows; empty ones leave it as it is. */
export function appliedValues(all: ValuesForAll, row: VariantRow): Partial<VariantRow> {
  const { cost, price, discount, discountType, lowStock } = all;
  const percent = (numberOf(price || row.price) * numberOf(discount)) / 100;
  return {
    ...(cost && { cost }),
    ...(price && { price }),
    ...(discount && { discount: discountType === "%" ? String(money(percent)) : discount }),
    ...(lowStock && { lowStock }),
  };
}

const TYPES = [
  { value: "Rs", text: "Rs", name: "Discount in rupees" },
  { value: "%", text: "%", name: "Discount in percent" },
] as const;

type Figure = "cost" | "price" | "discount" | "lowStock";
const FIGURES: readonly Figure[] = ["cost", "price", "discount", "lowStock"];

/** Of the values for all rows those that are due: a discount in percent follows a new price. */
export function dueValues(all: ValuesForAll, typed: readonly Figure[]): ValuesForAll {
  const isDue = (figure: Figure) =>
    typed.includes(figure) || (figure === "discount" && all.discountType === "%" && typed.includes("price"));
  const due = FIGURES.map((figure) => [figure, isDue(figure) ? all[figure] : ""]);
  return { ...all, ...Object.fromEntries(due) };
}

/**
 * Gives all variants the same price, cost, discount or limit, on Enter or as soon as the cursor leaves the bar. Only what
 * was typed since the last time counts, so that a row with a price of its own keeps it.
 */
export function ApplyToAll({ onApply }: { onApply(valuesOf: (row: VariantRow) => Partial<VariantRow>): void }) {
  const [values, setValues] = useState<ValuesForAll>({
    cost: "",
    price: "",
    discount: "",
    discountType: "Rs",
    lowStock: "",
  });
  const [typed, setTyped] = useState<readonly Figure[]>([]);
  const hasMistake = FIGURES.some((figure) => Number.isNaN(numberOf(values[figure])));
  const change = (figure: Figure, changes: Partial<ValuesForAll>) => {
    setValues({ ...values, ...changes });
    setTyped([...typed, figure]);
  };

  const apply = (figures = typed) => {
    if (hasMistake || figures.length === 0) return;
    const due = dueValues(values, figures);
    // Before the cursor is in a row: what is typed there next takes the place of its whole figure.
    flushSync(() => {
      onApply((row) => appliedValues(due, row));
      setTyped([]);
    });
  };
  const pressKey = (event: KeyboardEvent) => {
    if (event.key !== "Enter" || !(event.target instanceof HTMLInputElement)) return;
    event.preventDefault();
    apply();
    event.target.select();
  };

  const box = (name: Figure, label: string) => (
    <span className="w-24">
      <NumberField
        label={`${label} for all variants`}
        hideLabel
        decimals={name === "lowStock" ? 3 : 2}
        isPercent={name === "discount" && values.discountType === "%"}
        className="control-sm"
        placeholder="—"
        value={values[name]}
        onChange={(value) => change(name, { [name]: value })}
      />
    </span>
  );
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: only hears when its fields are left
    <div
      className="flex flex-wrap items-center gap-x-3 gap-y-2 rounded-lg bg-soft px-3 py-2"
      onBlur={(event) => isLeaving(event) && apply()}
      onKeyDown={pressKey}
    >
      <b className="font-strong">Apply to all:</b>
      <span className="flex items-center gap-1.5">Cost {box("cost", "Cost")}</span>
      <span className="flex items-center gap-1.5">Price {box("price", "Price")}</span>
      <span className="flex items-center gap-1.5">
        Discount
        <Segments
          label="Discount type"
          choices={TYPES}
          value={values.discountType}
          // "10%" was no amount in rupees, and is a percentage now.
          onChange={(discountType) => change("discount", { discountType, discount: values.discount.replace("%", "") })}
        />
        {box("discount", "Discount")}
      </span>
      <span className="flex items-center gap-1.5">Low Stock {box("lowStock", "Low stock")}</span>
      <Button
        size="sm"
        className="ml-auto"
        disabled={hasMistake}
        onClick={() => apply(typed.length > 0 ? typed : FIGURES)}
      >
        Apply to all variants
      </Button>
    </div>
  );
}
