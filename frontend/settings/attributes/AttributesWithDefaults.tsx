import { ListPlus } from "lucide-react";
import { useState } from "react";
import { type BusinessType, optionName } from "../../../shared/catalogue/businessTypes";
import type { OptionLists } from "../../../shared/events/optionLists";
import { useAttributes } from "../../catalogue";
import { useBusinessType } from "../../core/settings";
import { showToast } from "../../core/showToast";
import { Button, useAction, useFeatureGuard } from "../../kit";
import { AttributesSettings } from "./AttributesSettings";
import type { Option } from "./optionEdits";

/** The product options, with the offer to add what shops of this type usually have. */
export function AttributesWithDefaults() {
  const type = useBusinessType();
  const lists = useAttributes();
  const mayDo = useFeatureGuard("Settings");
  const adding = useAction("Business lists could not be saved.", showToast.error);
  const [timesAdded, setTimesAdded] = useState(0);
  const missing = missingOptions(type, lists);
  const kind = type.label.toLowerCase();

  const add = async () => {
    if (!mayDo("edit")) return;
    const isAdded = await adding.run(() => lists.replaceLists((now) => withStandardOptions(type, now)));
    if (!isAdded) return;
    setTimesAdded(timesAdded + 1);
    showToast.success(`${type.label} lists added`);
  };
  return (
    <div className="grid gap-2.5">
      {lists.loading && <p role="status">Loading product options…</p>}
      {lists.error && (
        <p role="alert">
          {lists.error}{" "}
          <Button variant="link" onClick={lists.reload}>
            Retry
          </Button>
        </p>
      )}
      {missing && (
        <section className="card flex flex-wrap items-center gap-3 px-3.5 py-2.5">
          <div className="min-w-0 flex-1">
            <h2 className="font-strong">{`Standard ${kind} lists`}</h2>
            <p className="text-sm text-muted">
              {`Add ${missing} for a ${kind} shop. Nothing you already have is removed.`}
            </p>
          </div>
          <Button icon={ListPlus} busy={adding.busy} disabled={lists.loading || lists.error !== ""} onClick={add}>
            {`Add ${type.label} lists`}
          </Button>
        </section>
      )}
      <AttributesSettings key={timesAdded} />
    </div>
  );
}

/** The lists that come with a business type; units are part of the product form. */
const STANDARD = ["departments", "categories", "sizes", "colors"] as const;
type StandardList = (typeof STANDARD)[number];

const without = <Entry extends Option>(options: readonly Entry[], others: readonly Entry[]): Entry[] => {
  const known = new Set(others.map(optionName));
  return options.filter((option) => !known.has(optionName(option)));
};

/** How many of the type's standard options the shop lacks, as people say it; empty when it has them all. */
function missingOptions({ defaults }: BusinessType, lists: OptionLists): string {
  return STANDARD.map((list) => ({ list, count: without<Option>(defaults[list] ?? [], lists[list]).length }))
    .filter(({ count }) => count > 0)
    .map(({ list, count }) => `${count} ${list}`)
    .join(", ");
}

/** The shop's lists with the standard options. Sizes stand in their standard order, since tables are laid out by it. */
function withStandardOptions({ defaults }: BusinessType, lists: OptionLists): Partial<Pick<OptionLists, StandardList>> {
  const { departments = [], categories = [], sizes = [], colors = [] } = defaults;
  return {
    departments: [...lists.departments, ...without(departments, lists.departments)],
    categories: [...lists.categories, ...without(categories, lists.categories)],
    colors: [...lists.colors, ...without(colors, lists.colors)],
    ...(sizes.length > 0 && { sizes: [...sizes, ...without(lists.sizes, sizes)] }),
  };
}
