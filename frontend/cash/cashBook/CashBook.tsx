/*
 * Draws the cash book page from three hooks: the account heads, the filtered list with its sums,
 * and the work of adding, editing and deleting. Filters change the list through `choose` and the
 * date range, and the cards, the table, the export and the page bar all read that one list. The
 * buttons of the page and of the table rows call into the work, whose `opened` and `deleted`
 * decide whether the entry form or the question before a deletion is shown.
 */
import { ArrowDownLeft, ArrowUpRight, BookOpen, Plus, Printer, Scale } from "lucide-react";
import { useCashBook } from "../../core/providers/cashBook";
import { formatMoney } from "../../core/text/rupees";
import {
  Button,
  ClearFilterButton,
  ConfirmDeleteDialog,
  DateRangeFilter,
  FilterBar,
  Page,
  PaginationBar,
  SearchField,
  Segments,
  SelectField,
  StatCard,
} from "../../kit";
import { ExportButtons, useTableExport } from "../../printing";
import { countedCashNotice } from "../countedDayHint";
import { CashBookTable } from "./CashBookTable";
import { cashBookCsv } from "./cashBookView";
import { EntryModal } from "./EntryModal";
import { useCashBookList } from "./useCashBookList";
import { useCashBookWork } from "./useCashBookWork";

/**
 * Names the export and titles the exported table; the headings on the screen and on paper are
 * written out separately.
 */
const PAGE = "Cash Book";

/**
 * `as const` keeps the values as literal types, so `choose` gets "in" or "out" and not just some
 * string. These two are also the directions that an entry itself can have; "all" is a choice of
 * the filter alone.
 */
const DIRECTIONS = [
  { value: "all", text: "All", shortcutAction: "cash.all" },
  { value: "in", text: "In", shortcutAction: "cash.in" },
  { value: "out", text: "Out", shortcutAction: "cash.out" },
] as const;

/** Money that moves outside the counter sales, and what it leaves. */
export function CashBook() {
  // The heads follow the fixed choice "All" in the select field. Their options carry no value of
  // their own, so the text of the head is what the filter receives. `loading` only changes what
  // the table says while it is empty.
  const { heads, loading } = useCashBook();
  // `opened` wraps its entry, because the form also opens without one: New Entry calls `open()`
  // with nothing, a row passes its entry. `deleted` is the entry itself, and null keeps the
  // question closed, which is why cancelling asks to delete null.
  const { opened, deleted, ...work } = useCashBookWork();
  // The export takes `listed`, while the table draws its rows from `pageItems`, so the file isn't
  // bound to the page in view.
  const list = useCashBookList();
  // Each filter hands `choose` only the field that it changes, such as `{ head }`.
  const { range, choice, choose } = list;
  const exportTable = useTableExport(PAGE);

  // Paper and screen differ by class: what has `print:hidden` stays off the paper, and the block
  // with `hidden print:block` appears only there. Its date line drops an open end: with both dates
  // it reads "from to to", with one just that date, with none it is empty.
  return (
    <Page
      title="Cash Book"
      subtitle={
        <span title="Counter sales and refunds are not listed here: see Day Close for expected drawer cash.">
          Receipts, payments and bank entries. Counter sales are in Day Close.
        </span>
      }
      actions={
        <>
          <Button icon={Printer} onClick={() => window.print()}>
            Print
          </Button>
          <ExportButtons
            onExport={(format) =>
              exportTable(format, () => ({
                csv: cashBookCsv(list.opening, list.listed),
                title: PAGE,
                filename: "cash-book.csv",
                isPlain: true,
              }))
            }
          />
          <Button
            variant="main"
            icon={Plus}
            data-shortcut-action="cash.add"
            disabled={!work.mayChange}
            onClick={() => work.open()}
          >
            New Entry
          </Button>
        </>
      }
    >
      {work.panel && <div className="grid gap-2 print:hidden">{work.panel}</div>}
      <div className="hidden print:block">
        <h1 className="page-title">Cash Book</h1>
        <p>{[range.from, range.to].filter(Boolean).join(" to ")}</p>
      </div>
      <section aria-label="Totals" className="grid grid-cols-4 gap-2.5 print:hidden">
        <StatCard Icon={BookOpen} tone="slate" label="Opening Balance" value={formatMoney(list.opening)} />
        <StatCard Icon={ArrowDownLeft} tone="emerald" label="Total In" value={formatMoney(list.totalIn)} />
        <StatCard Icon={ArrowUpRight} tone="red" label="Total Out" value={formatMoney(list.totalOut)} />
        <StatCard Icon={Scale} tone="indigo" label="Closing Balance" value={formatMoney(list.closing)} />
      </section>
      <FilterBar>
        <DateRangeFilter {...range} />
        <div className="w-36">
          <SelectField hideLabel label="Account head" value={choice.head} onChange={(head) => choose({ head })}>
            <option value="All">All Heads</option>
            {heads.map((head) => (
              <option key={head}>{head}</option>
            ))}
          </SelectField>
        </div>
        <Segments
          label="Direction"
          choices={DIRECTIONS}
          value={choice.direction}
          onChange={(direction) => choose({ direction })}
        />
        <SearchField
          shortcut="F1"
          label="Search ref no or party..."
          data-shortcut-action="cash.search"
          value={choice.search}
          onChange={(search) => choose({ search })}
        />
        <ClearFilterButton active={list.isFiltered} onClick={list.clear} />
      </FilterBar>
      <CashBookTable
        list={list}
        loading={loading}
        mayAdd={work.mayChange}
        onEdit={work.open}
        onDelete={work.askToDelete}
      />
      <div className="print:hidden">
        <PaginationBar pages={list} itemLabel="entries" />
      </div>
      {opened && <EntryModal entry={opened.entry} isBlocked={work.isBlocked} onSave={work.save} onClose={work.close} />}
      <ConfirmDeleteDialog
        open={deleted !== null}
        itemType="Cash Entry"
        itemName={deleted?.description}
        notice={countedCashNotice(deleted ?? undefined)}
        onConfirm={work.confirmDeletion}
        onCancel={() => work.askToDelete(null)}
      />
    </Page>
  );
}
