/*
 * Offers the items with stock above 0 in a scannable product field, labelled with their amounts,
 * which are split by place when the godown is on.
 */
import { type ComponentProps, useMemo } from "react";
import { useGodownSettings } from "../../../core/settings";
import { ScannedItemSelect } from "../../scans/ScannedItemSelect";
import { stockedItemChoices } from "./stockedItems";

type Props = Pick<ComponentProps<typeof ScannedItemSelect>, "items" | "value" | "quantity" | "onChoose">;

/** Chooses among what is in stock. */
export function StockedItemSelect({ items, ...field }: Props) {
  const { enabled, name } = useGodownSettings();
  const godownName = enabled ? name : null;
  // Filtering and labelling run again just when the items or the godown's name change.
  const options = useMemo(() => stockedItemChoices(items, godownName), [items, godownName]);
  return <ScannedItemSelect label="Product" placeholder="Select product..." {...{ items, options }} {...field} />;
}
