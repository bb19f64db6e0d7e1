import { useMemo } from "react";
import type { CatalogueItem } from "../../../catalogue";
import { useGodownSettings } from "../../../core/settings";
import { Field, SearchSelect } from "../../../kit";
import { stockedItemChoices } from "./stockedItems";

interface Props {
  items: readonly CatalogueItem[];
  value: string;
  onChange(itemId: string): void;
}

/** Chooses among what is in stock. */
export function StockedItemSelect({ items, ...field }: Props) {
  const { enabled, name } = useGodownSettings();
  const godownName = enabled ? name : null;
  const options = useMemo(() => stockedItemChoices(items, godownName), [items, godownName]);
  return (
    <Field label="Product" required>
      {(wiring) => <SearchSelect {...wiring} portal placeholder="Select product..." options={options} {...field} />}
    </Field>
  );
}
