/*
 * Puts together the screen for one day's customer payments: the date field, the export, the
 * summary and the table. The ledger gives the payments and balances, and the cash book adds the
 * method of each payment. The payments follow the chosen date, while the balances are always the
 * present ones. The state of corrections is held here because both the shop's panel and the table
 * need it.
 */
import { useMemo, useState } from "react";
import type { Customer } from "../../../shared/records/party";
import { useBusinessDay } from "../../core/providers/businessDayClient";
import { useLedger } from "../../core/providers/ledger";
import { useStoredList } from "../../core/store/storedState";
import { formatDate } from "../../core/text/format";
import { useCalendarDay } from "../../core/useCalendarDay";
import { DateField, useWhileShown } from "../../kit";
import { ExportButtons, serializeCSV, useTableExport } from "../../printing";
import { accountsOf } from "../accounts";
import { CollectionSummary } from "./CollectionSummary";
import { CollectionTable } from "./CollectionTable";
import { type CustomerTexts, collectionTable, dayFigures, outstandingOf, paymentsOf } from "./collection";
import { usePaymentChanges } from "./usePaymentChanges";

interface Props extends CustomerTexts {
  /** The removed ones too. */
  customers: readonly Customer[];
}

/** What customers paid into their accounts on one day, and what they still owe. */
export function TodayCollection({ names, codes, customers }: Props) {
  const today = useBusinessDay();
  // After midnight a payment can have the new date, though the day before is still open.
  const latest = useCalendarDay();
  // Empty means that no day was picked, and the screen then moves along with the business day.
  const [chosen, choose] = useState("");
  // Days are compared as text, which works because year, month and day stand in that order. With
  // business day 2026-03-14 and calendar day 2026-03-15, picking the 15th holds, but picking the
  // 16th falls back to the 14th.
  const date = chosen && chosen <= latest ? chosen : today;
  const txns = useWhileShown(useLedger().txns);
  const cashBook = useWhileShown(useStoredList("pos_cash_txns"));
  const accounts = accountsOf(txns);
  const payments = useMemo(() => paymentsOf(date, txns, cashBook), [date, txns, cashBook]);
  const changes = usePaymentChanges();
  const exportTable = useTableExport("Customers");
  // A function, so the CSV is not put together on every render; the export gets it together with
  // the format.
  const table = () => ({
    title: `Collection ${date}`,
    filename: `collection-${date}.csv`,
    csv: serializeCSV(collectionTable(date, payments, accounts, { names, codes })),
  });

  // The panel stands outside the inert block, so it can still be used while everything else is
  // blocked.
  return (
    <>
      {changes.shop.panel}
      <div inert={changes.shop.blocked} className="list-room">
        <div className="flex items-center gap-2.5 text-page-ink">
          <div className="flex-1">
            <h2 className="font-strong">Customer collections</h2>
            <p className="text-sm text-page-muted">Payments received against customer accounts</p>
          </div>
          <div className="w-40">
            <DateField label="Collection date" hideLabel value={date} onChange={choose} />
          </div>
          <ExportButtons onExport={(format) => exportTable(format, table)} />
        </div>
        <CollectionSummary day={dayFigures(payments)} outstanding={outstandingOf(accounts, customers)} />
        <div className="flex items-baseline justify-between gap-2.5 text-page-ink">
          <h3 className="font-strong">{`Received payments (${payments.length})`}</h3>
          <p className="text-sm text-page-muted">
            {`For ${formatDate(date)} · Balance now shows the current account balance`}
          </p>
        </div>
        <CollectionTable {...{ payments, accounts, names, codes, changes }} />
      </div>
    </>
  );
}
