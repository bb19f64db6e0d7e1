/*
 * Shows the form for one cash book entry, either a new one or one that is edited. The form starts
 * from the given entry or from defaults, and the hints under the date, head, amount and method are
 * worked out again from the current values on each render. Saving turns the typed amount into a
 * number and hands everything to onSave through the action, which has a toast for failures.
 * Nothing is stored or closed here after a save: that is left to the caller's onSave.
 */
import { BookOpen, ClipboardList, MoveVertical } from "lucide-react";
import type { CashEntryFields } from "../../../shared/events/cashEntry";
import { money } from "../../../shared/money/money";
import type { CashEntry } from "../../../shared/records/cash";
import { currentBusinessDay } from "../../core/providers/businessDayClient";
import { useCashBook } from "../../core/providers/cashBook";
import { showToast } from "../../core/showToast";
import {
  DateField,
  Field,
  FormDialog,
  FormSection,
  NumberField,
  Segments,
  SelectField,
  TextField,
  useAction,
  useForm,
} from "../../kit";
import { countedCashNotice, countedDayHint } from "../countedDayHint";

const DIRECTIONS = [
  { value: "in", text: "Cash In", tone: "good" },
  { value: "out", text: "Cash Out", tone: "bad" },
] as const;

/** Reports count them from the expenses alone. */
const RUNNING_COSTS: readonly string[] = ["Salary", "Rent", "Utilities"];

/**
 * The amount stays text while it is typed, so 50 starts as "50" and a new entry starts empty, not
 * at 0. For a new entry the first head is preselected, or "" when there are no heads.
 */
const fieldsOf = (entry: CashEntry | undefined, heads: readonly string[]) => ({
  date: entry?.date ?? currentBusinessDay(),
  // Whoever begins at the date would book what goes out as money that came in.
  direction: entry?.direction ?? ("" as const),
  head: entry?.head ?? heads[0] ?? "",
  amount: entry ? String(entry.amount) : "",
  method: entry?.method ?? ("cash" as const),
  refNo: entry?.refNo ?? "",
  party: entry?.party ?? "",
  description: entry?.description ?? "",
});

interface Props {
  /** The one that is changed; a new one without it. */
  entry?: CashEntry;
  /** The cash book can't be changed now: what was typed waits until it can. */
  isBlocked: boolean;
  /** Closes the dialog once the entry is stored. */
  onSave(fields: CashEntryFields): Promise<void>;
  onClose(): void;
}

/** Records money that came in or went out besides the counter sales. */
export function EntryModal({ entry, isBlocked, onSave, onClose }: Props) {
  // The entry's own head is added to these for the options, so an old entry keeps a head that the
  // list no longer has. The Set keeps it from appearing twice.
  const { heads } = useCashBook();
  // An empty direction yields the message, a chosen one yields false, which stands for no error.
  const form = useForm(fieldsOf(entry, heads), (fields) => ({
    direction: !fields.direction && "Choose whether the money comes in or goes out",
  }));
  const action = useAction("Cash entry could not be saved.", showToast.error);
  const { date, head, description, method, direction } = form.values;
  // Besides standing under the date, this hint silences "The drawer counts it." under the method,
  // which would contradict it.
  const dayHint = countedDayHint(date, method);
  // An empty field counts as 0. The form is incomplete on `!(amount > 0)`, which also catches NaN,
  // where `amount <= 0` would let it through.
  const amount = money(Number(form.values.amount));
  // The direction and the amount must come after the spread: they replace the form's own values,
  // where the direction may be "" and the amount is text.
  const save = () => direction && action.run(() => onSave({ ...form.values, direction, amount }));
  // A running save keeps the dialog in view even if the book becomes blocked meanwhile. This
  // return has to stay below the hooks: the component remains mounted, so the typed values are
  // still there when it shows again.
  if (isBlocked && !action.busy) return null;
  return (
    <FormDialog
      title={entry ? "Edit Entry" : "New Cash Entry"}
      note="Fields with * are required."
      icon={BookOpen}
      form={form}
      action={action}
      submitLabel={entry ? "Save Changes" : "Add Entry"}
      isIncomplete={!date || !description || !(amount > 0)}
      onSave={() => void save()}
      onClose={onClose}
    >
      <FormSection icon={MoveVertical} title="Direction *">
        <Field label="Direction" hideLabel error={form.field("direction").error}>
          {(wiring) => (
            <Segments
              {...wiring}
              label="Direction"
              choices={DIRECTIONS}
              value={direction || undefined}
              onChange={(chosen) => form.change({ direction: chosen })}
            />
          )}
        </Field>
      </FormSection>
      <FormSection icon={ClipboardList} title="Entry details">
        <div className="grid grid-cols-2 gap-3">
          <DateField label="Date" required hint={dayHint} {...form.field("date")} />
          <SelectField
            label="Account Head"
            required
            hint={
              direction === "out" &&
              RUNNING_COSTS.includes(head) &&
              "This doesn't lower the profit in Reports. Enter it under Shop Expenses instead."
            }
            {...form.field("head")}
          >
            {[...new Set([...heads, head])].map((name) => (
              <option key={name}>{name}</option>
            ))}
          </SelectField>
          <NumberField
            label="Amount (Rs)"
            required
            placeholder="0"
            hint={direction && countedCashNotice(entry, { date, amount, direction, by: method })}
            {...form.field("amount")}
          />
          <SelectField
            label="Method"
            hint={method === "cash" ? !dayHint && "The drawer counts it." : "The drawer doesn't count it."}
            {...form.field("method")}
          >
            <option value="cash">Cash</option>
            <option value="bank">Bank Transfer</option>
            <option value="cheque">Cheque</option>
          </SelectField>
          <TextField label="Ref / Voucher No" placeholder="Optional" {...form.field("refNo")} />
          <TextField label="Party" placeholder="Paid to / Received from" {...form.field("party")} />
        </div>
        <TextField label="Description" required placeholder="What is this for?" {...form.field("description")} />
      </FormSection>
    </FormDialog>
  );
}
