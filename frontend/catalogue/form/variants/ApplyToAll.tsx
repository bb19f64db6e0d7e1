import { useState } from "react";
import { money } from "../../../../shared/money/money";
import { Button, NumberField, Segments } from "../../../kit";
import { numberOf } from "../formChecks";
import type { VariantRow } from "../formTypes";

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

/** Gives all variants the same price, cost, discount or limit. */
export function ApplyToAll({ onApply }: { onApply(valuesOf: (row: VariantRow) => Partial<VariantRow>): void }) {
  const [values, setValues] = useState<ValuesForAll>({
    cost: "",
    price: "",
    discount: "",
    discountType: "Rs",
    lowStock: "",
  });
  const hasMistake = [values.cost, values.price, values.discount, values.lowStock].some((text) =>
    Number.isNaN(numberOf(text)),
  );
  const box = (name: "cost" | "price" | "discount" | "lowStock", label: string) => (
    <span className="w-24">
      <NumberField
        label={`${label} for all variants`}
        hideLabel
        decimals={name === "lowStock" ? 3 : 2}
        isPercent={name === "discount" && values.discountType === "%"}
        className="control-sm"
        placeholder="—"
        value={values[name]}
        onChange={(value) => setValues({ ...values, [name]: value })}
      />
    </span>
  );
  return (
    <div className="flex flex-wrap items-center gap-x-3 gap-y-2 rounded-lg bg-soft px-3 py-2">
      <b className="font-strong">Apply to all:</b>
      <span className="flex items-center gap-1.5">Cost {box("cost", "Cost")}</span>
      <span className="flex items-center gap-1.5">Price {box("price", "Price")}</span>
      <span className="flex items-center gap-1.5">
        Discount
        <Segments
          label="Discount type"
          choices={TYPES}
          value={values.discountType}
          onChange={(discountType) => setValues({ ...values, discountType })}
        />
        {box("discount", "Discount")}
      </span>
      <span className="flex items-center gap-1.5">Low Stock {box("lowStock", "Low stock")}</span>
      <Button
        size="sm"
        className="ml-auto"
        disabled={hasMistake}
        onClick={() => onApply((row) => appliedValues(values, row))}
      >
        Apply to all variants
      </Button>
    </div>
  );
}
