import { Check } from "lucide-react";
import { localDay } from "../../../shared/day/businessDay";
import { money } from "../../../shared/money/money";
import { useAuth } from "../../core/auth";
import { useCashBook } from "../../core/providers/cashBook";
import { showToast } from "../../core/showToast";
import { rupees } from "../../core/text/rupees";
import { Button, Checkbox, DateField, TextField, useAction, useForm } from "../../kit";
import type { DueLine } from "./kissanStatus";
import { billCount } from "./kissanText";
import { markReceived, REFERENCE_LENGTH } from "./markReceived";

interface Props {
  /** The ticked bills. */
  lines: readonly DueLine[];
  onMarked(): void;
}

/** When and how the bank has paid the ticked bills. */
export function MarkReceivedForm({ lines, onMarked }: Props) {
  const { user } = useAuth();
  const { addTxn } = useCashBook();
  const form = useForm({ receivedOn: localDay(new Date()), reference: "", isBooked: true });
  const marking = useAction("Could not save your change. Please try again.", showToast.error);

  const mark = () =>
    void marking.run(async () => {
      const { isBooked, ...receipt } = form.values;
      const isOffice = user?.multiCounter === true;
      const { count, amount, entry } = await markReceived({
        ...receipt,
        lines,
        userName: user?.name ?? "",
        isBooked: isBooked && !isOffice,
      });
      // The shop server's cash book is another store: the bills stay received whatever it answers.
      const isInCashBook = isBooked && (!isOffice || (await addTxn(entry)));
      const where = isInCashBook ? " and added to the Cash Book as a bank receipt" : "";
      showToast.success(`${billCount(count)} marked received (${rupees(amount)})${where}`, 5_000);
      if (isBooked && !isInCashBook) {
        showToast.error("The bank receipt could not be added to the Cash Book. Add it there by hand.");
      }
      form.change({ reference: "" });
      onMarked();
    });

  const total = money(lines.reduce((sum, { amount }) => sum + amount, 0));
  return (
    <form noValidate onSubmit={form.submit(mark)} className="flex flex-wrap items-start gap-2.5">
      <p className="mt-7 min-w-0 flex-1 font-medium" role="status">
        {lines.length > 0
          ? `Selected ${billCount(lines.length)} · ${rupees(total)}`
          : "Tick the bills the bank has paid (click a row)."}
      </p>
      <div className="w-36">
        <DateField label="Received on" {...form.field("receivedOn")} />
      </div>
      <div className="w-52">
        <TextField label="Bank reference (optional)" maxLength={REFERENCE_LENGTH} {...form.field("reference")} />
      </div>
      <div className="mt-7">
        <Checkbox
          label="Add to Cash Book (bank)"
          checked={form.values.isBooked}
          onChange={(isBooked) => form.change({ isBooked })}
        />
      </div>
      <Button
        type="submit"
        variant="main"
        icon={Check}
        busy={marking.busy}
        disabled={lines.length === 0}
        className="mt-5.5"
      >
        {`Mark received (${lines.length})`}
      </Button>
    </form>
  );
}
