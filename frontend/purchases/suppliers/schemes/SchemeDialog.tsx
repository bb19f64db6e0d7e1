/*
 * Shows the form for a new supplier scheme and stores the result as an event. The form's text
 * values are checked by `schemeProblems`, then `schemeOf` turns them into a record, to which the
 * id and creation time fixed at opening are added. The dialog has no open flag: the parent mounts
 * it to open it and unmounts it on `onClose`.
 */
import { Gift } from "lucide-react";
import { useState } from "react";
import { seasonOf } from "../../../../shared/agri/seasons";
import { localDay } from "../../../../shared/day/businessDay";
import { addSupplierScheme } from "../../../../shared/events/supplierScheme";
import { getAgriSettings } from "../../../core/settings";
import { showToast } from "../../../core/showToast";
import { performEvent } from "../../../core/store/performEvent";
import { FormDialog, NumberField, SelectField, TextField, useAction, useForm } from "../../../kit";
import {
  CATEGORIES_LENGTH,
  NAME_LENGTH,
  newScheme,
  SCHEME_TYPES,
  schemeOf,
  schemeProblems,
  schemeSeasons,
} from "./schemeFields";

/** Writes down what a company promises for a season. It is open while it is rendered. */
export function SchemeDialog({ supplierId, onClose }: { supplierId: string; onClose(): void }) {
  // Worked out once, on the first render, and never set again. A second try after a failed save
  // therefore sends the same id and time, and the offered seasons cannot shift while the form is
  // being filled in. All three values come from one `now`, so they agree even around midnight.
  const [{ seasons, current, created }] = useState(() => {
    const now = new Date();
    const rules = getAgriSettings();
    return {
      seasons: schemeSeasons(localDay(now), rules),
      current: seasonOf(localDay(now), rules).key,
      created: { id: crypto.randomUUID().slice(0, 8), createdAt: now.toISOString() },
    };
  });
  // The season of the day is preselected; the list also offers the one before and the next.
  const form = useForm(newScheme(current), schemeProblems);
  const action = useAction("The scheme could not be saved.");
  // Decides which number fields are shown. Text left over from another type does no harm to the
  // record: `schemeProblems` passes over it and `schemeOf` leaves it out.
  const { type } = form.values;

  const save = () =>
    action.run(async () => {
      // `schemeOf` returns no id or creation time; `created` supplies both.
      const scheme = { ...schemeOf(form.values, supplierId), ...created };
      // Closing and the success message wait for this. If it rejects, both are skipped and the
      // dialog stays open with what was typed.
      await performEvent(addSupplierScheme, scheme);
      onClose();
      showToast.success(`Scheme ${scheme.name} added`);
    });
  // The two `maxLength` limits are the same constants at which `schemeOf` cuts the text, so
  // nothing typed within them is lost except outer spaces. A target scheme shows two numbers, the
  // target and the bonus per bag.
  return (
    <FormDialog
      title="Add company scheme"
      icon={Gift}
      form={form}
      action={action}
      submitLabel="Save scheme"
      onSave={save}
      onClose={onClose}
    >
      <TextField label="Scheme name" maxLength={NAME_LENGTH} {...form.field("name")} />
      <div className="grid grid-cols-2 gap-3">
        <SelectField label="Season" {...form.field("season")}>
          {seasons.map(({ key, label }) => (
            <option key={key} value={key}>
              {label}
            </option>
          ))}
        </SelectField>
        <SelectField label="Type" {...form.field("type")}>
          {SCHEME_TYPES.map((each) => (
            <option key={each.type} value={each.type}>
              {each.label}
            </option>
          ))}
        </SelectField>
      </div>
      <SelectField label="Counts" {...form.field("basis")}>
        <option value="purchases">Purchases from this company</option>
        <option value="sales">Sales of this company's products (sales target)</option>
      </SelectField>
      <div className="grid grid-cols-2 gap-3">
        {type === "free" && (
          <>
            <NumberField label="Buy (bags)" decimals={0} {...form.field("buy")} />
            <NumberField label="Free (bags)" decimals={0} {...form.field("free")} />
          </>
        )}
        {type === "target" && <NumberField label="Season target (bags)" decimals={0} {...form.field("target")} />}
        {(type === "target" || type === "perBag") && (
          <NumberField label="Bonus per bag (Rs.)" {...form.field("rate")} />
        )}
        {type === "rebate" && <NumberField label="Rebate (% of purchase value)" isPercent {...form.field("percent")} />}
      </div>
      <TextField
        label="Only these categories (optional)"
        maxLength={CATEGORIES_LENGTH}
        placeholder="e.g. Urea, DAP (blank = everything from this company)"
        {...form.field("categories")}
      />
    </FormDialog>
  );
}
