/*
 * Puts together the expenses page from two hooks: one supplies what is listed, filtered and
 * summed, the other opens, saves and deletes. The cards, the category panel, the filters and the
 * table share the same `list`, so a filter set in one place shows in the others. Adding and
 * editing use one dialog, and a deletion is asked about before it is carried out. Both are driven
 * by the state in `work`, and the table merely reports which expense was pressed.
 */
import { CalendarDays, Hash, Plus, Receipt, Tag, Wallet } from "lucide-react";
import { grouped } from "../../../shared/money/grouped";
import { useExpenses } from "../../core/providers/expenses";
import { formatMoney } from "../../core/text/rupees";
import {
  Button,
  Card,
  ClearFilterButton,
  ConfirmDeleteDialog,
  classes,
  DateRangeFilter,
  EmptyState,
  FilterBar,
  Page,
  PaginationBar,
  SearchField,
  StatCard,
} from "../../kit";
import { countedCashNotice } from "../countedDayHint";
import { CategoryChip } from "./CategoryChip";
import { ExpenseModal } from "./ExpenseModal";
import { ExpenseTable } from "./ExpenseTable";
import { type ExpenseList, useExpenseList } from "./useExpenseList";
import { useExpenseWork } from "./useExpenseWork";
import "./expenses.css";

/**
 * Keyed by the preset of the date range; the second card takes its label from here, so a new
 * preset needs an entry.
 */
const RANGE_LABEL = {
  today: "Today",
  week: "This Week",
  month: "This Month",
  all: "All Time",
  custom: "Selected Range",
};

/** What running the shop costs. */
export function ShopExpenses() {
  const list = useExpenseList();
  const work = useExpenseWork();
  // An object even for a new expense, where only its `expense` is undefined. The dialog therefore
  // depends on `opened` itself and not on the expense in it.
  const { opened } = work;

  // The buttons for adding wrap `work.open` in a function, as it would otherwise receive the click
  // event in place of an expense; the table passes it a real one. The deletion dialog is open as
  // long as `work.deleted` isn't null, and cancelling sets it back by asking to delete null. "Top
  // Category" is the first entry of `byCategory`, so the order of that list decides it.
  return (
    <Page
      title="Shop Expenses"
      subtitle="Track all shop running costs"
      actions={
        <Button variant="main" icon={Plus} disabled={!work.mayChange} onClick={() => work.open()}>
          Add Expense
        </Button>
      }
    >
      {work.isShared && (
        <div className="flex flex-col gap-2">
          {work.panel}
          <p className="text-sm text-page-muted">
            Shared shop expenses are entered online by the administrator on the server PC. Corrections keep an audit
            history. Do not enter the same expense again in Cash Book. Existing local expenses stay separate until
            reviewed.
          </p>
        </div>
      )}
      <section aria-label="Totals" className="grid grid-cols-4 gap-2.5">
        <StatCard Icon={Wallet} tone="red" label="Total Expenses" value={formatMoney(list.spent)} />
        <StatCard
          Icon={CalendarDays}
          tone="indigo"
          label={RANGE_LABEL[list.range.preset]}
          value={formatMoney(list.rangeTotal)}
        />
        <StatCard Icon={Hash} tone="slate" label="Records Shown" value={grouped(list.listed.length)} />
        <StatCard Icon={Tag} tone="amber" label="Top Category" value={list.byCategory[0]?.category ?? "—"} />
      </section>
      <div className="expense-split">
        <CategoryPanel list={list} />
        <div className="list-room">
          <FilterBar>
            <SearchField shortcut="F1" label="Search expenses..." value={list.search} onChange={list.setSearch} />
            <ClearFilterButton active={list.isFiltered} onClick={list.clear} />
            <DateRangeFilter {...list.range} />
          </FilterBar>
          <ExpenseTable
            list={list}
            empty={<NoExpenses list={list} onAdd={work.mayChange ? () => work.open() : undefined} />}
            isShared={work.isShared}
            mayDelete={work.mayChange}
            onEdit={work.open}
            onDelete={work.askToDelete}
          />
          <PaginationBar pages={list} itemLabel="expenses" />
        </div>
      </div>
      {opened && (
        <ExpenseModal
          expense={opened.expense}
          maySave={work.mayChange}
          isBlocked={work.isBlocked}
          onSave={work.save}
          onClose={work.close}
        />
      )}
      <ConfirmDeleteDialog
        open={work.deleted !== null}
        itemType="Expense"
        itemName={work.deleted?.description}
        notice={countedCashNotice(work.deleted ?? undefined)}
        onConfirm={work.confirmDeletion}
        onCancel={() => work.askToDelete(null)}
      />
    </Page>
  );
}

/**
 * The table's list is already filtered, so an empty one doesn't tell whether the shop has no
 * expenses or the filters hide them. The unfiltered expenses are read here to decide between the
 * two.
 */
function NoExpenses({ list: { range }, onAdd }: { list: ExpenseList; onAdd?(): void }) {
  const { expenses, loading } = useExpenses();
  // Asked first, because an empty list means nothing until loading is over.
  if (loading) return <EmptyState icon={Receipt} title="Loading expenses…" />;
  // One bound is enough: a range with only a start can hide expenses too.
  const isNarrow = Boolean(range.from || range.to);
  // There are expenses, but none fits. The button resets the dates alone, so it appears only when
  // a date limits the list; a search or a category stays as it is.
  if (expenses.length > 0) {
    return (
      <EmptyState
        icon={Receipt}
        title="No expense records found"
        action={isNarrow && <Button onClick={() => range.setPreset("all")}>Look in all time</Button>}
      />
    );
  }
  // `onAdd` is missing while expenses can't be changed, and the advice then stands without a
  // button.
  return (
    <EmptyState
      icon={Receipt}
      title="No expense records found"
      note="Enter what running the shop costs, such as rent, electricity and tea. Day Close then knows what was paid from the drawer."
      action={
        onAdd && (
          <Button variant="main" icon={Plus} onClick={onAdd}>
            Add the first one
          </Button>
        )
      }
    />
  );
}

/** What each category has cost; a press shows its expenses alone. */
function CategoryPanel({ list: { byCategory, category, pressCategory } }: { list: ExpenseList }) {
  // The name serves as the key and as the mark of the pressed category, so it has to be unique in
  // `byCategory`. The panel keeps no state: a press goes to the list, which hands back the new
  // `category`.
  return (
    <Card title="By Category" className="expense-categories">
      {byCategory.length === 0 && <p className="text-muted">No data</p>}
      {byCategory.map(({ category: name, total }) => (
        <button
          key={name}
          type="button"
          aria-pressed={name === category}
          onClick={() => pressCategory(name)}
          className={classes("expense-category", name === category && "bg-soft")}
        >
          <CategoryChip category={name} />
          <span className="font-semibold">{formatMoney(total)}</span>
        </button>
      ))}
    </Card>
  );
}
