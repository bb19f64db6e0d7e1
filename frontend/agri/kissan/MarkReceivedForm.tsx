/*
 * Records that the bank has paid the ticked bills and, if wished, books the money in the Cash
 * Book. The settlements are saved first through an event, which also gives back the cash entry. In
 * a shared shop that entry then goes to the shop server as a second step, whose failure is told to
 * the user but doesn't undo the first. Only after both steps is the form made ready for the next
 * receipt.
 */
import { Check } from "lucide-react";
import { useState } from "react";
import { isUnderWay } from "../../../shared/bridge/shopCommands";
import { localDay } from "../../../shared/day/businessDay";
import { recordCashEntry } from "../../../shared/events/cashEntry";
import { REFERENCE_LENGTH, receiveKissanMoney } from "../../../shared/events/kissanMoney";
import { momentId } from "../../../shared/ids";
import { money } from "../../../shared/money/money";
import { useAuth } from "../../core/auth";
import { useShop } from "../../core/shopServer/useShop";
import { showToast } from "../../core/showToast";
import { performEvent } from "../../core/store/performEvent";
import { howMany } from "../../core/text/format";
import { rupees } from "../../core/text/rupees";
import { Button, Checkbox, DateField, TextField, useAction, useForm } from "../../kit";
import type { DueLine } from "./kissanStatus";

/**
 * Names one bank receipt, however many bills it covers.
 */
const newReceiptId = () => momentId("ctxn-", Date.now());

/** By hand, what has only lost its answer would be booked twice. */
const whyNotBooked = (error: unknown): string =>
  isUnderWay(error)
    ? "Whether the bank receipt is in the Cash Book isn't known yet. Press “Recover change” there, and don't add it by hand."
    : "The bank receipt could not be added to the Cash Book. Add it there by hand.";

interface Props {
  /** The ticked bills. */
  lines: readonly DueLine[];
  /**
   * Called once the bills are saved, also when the Cash Book entry failed.
   */
  onMarked(): void;
}

/** When and how the bank has paid the ticked bills. */
export function MarkReceivedForm({ lines, onMarked }: Props) {
  const { user, isShared } = useAuth();
  const office = useShop("office");
  const form = useForm({ receivedOn: localDay(new Date()), reference: "", isBooked: true });
  // Kept in state so that a second try after a failed save carries the same id. The function
  // itself is passed, so React calls it only for the first render.
  const [id, setId] = useState(newReceiptId);
  const marking = useAction("Could not save your change. Please try again.", showToast.error);

  // If saving the settlements throws, nothing below it runs: the ticks, the id and the reference
  // stay for another try.
  const mark = () =>
    void marking.run(async () => {
      const { isBooked, ...receipt } = form.values;
      const bills = lines.map(({ sale, amount }) => ({ invoice: sale.id, amount }));
      // Here the event is told to book only where the shop isn't shared. In a shared one the same
      // id and the returned entry go to the server below, so the money isn't booked in both
      // places.
      const { count, entry } = await performEvent(receiveKissanMoney, {
        ...receipt,
        id,
        bills,
        userName: user?.name ?? "",
        isBooked: isBooked && !isShared,
      });
      // The shop server's cash book is another store: the bills stay received whatever it answers.
      const notBooked =
        isBooked && isShared ? await office.perform(recordCashEntry, { id, entry }).then(() => "", whyNotBooked) : "";
      // A refusal was turned into text above instead of being thrown, so the steps from here on
      // still run. An empty text means it was booked or wasn't to be.
      const where = isBooked && !notBooked ? " and added to the Cash Book as a bank receipt" : "";
      showToast.success(`${howMany(count, "bill")} marked received (${rupees(entry.amount)})${where}`, 5_000);
      if (notBooked) showToast.error(notBooked);
      // The next receipt is another one and needs its own id; under the old one it would pass for
      // this one.
      setId(newReceiptId());
      // The day and the Cash Book choice stay, which helps when several receipts are marked in a
      // row.
      form.change({ reference: "" });
      onMarked();
    });

  // Rounded after adding, so that sums of fractions show no floating-point tail.
  const total = money(lines.reduce((sum, { amount }) => sum + amount, 0));
  return (
    <form noValidate onSubmit={form.submit(mark)} className="flex flex-wrap items-start gap-2.5">
      <p className="mt-7 min-w-0 flex-1 font-medium" role="status">
        {lines.length > 0
          ? `Selected ${howMany(lines.length, "bill")} · ${rupees(total)}`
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
