import { ListPlus } from "lucide-react";
import { useState } from "react";
import { useAttributes } from "../../catalogue";
import { useBusinessType } from "../../core/settings";
import { showToast } from "../../core/showToast";
import { Button, useAction, useFeatureGuard } from "../../kit";
import { AttributesSettings } from "./AttributesSettings";
import { missingOptions, withStandardOptions } from "./standardLists";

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
