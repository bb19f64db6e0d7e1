/*
 * Renders the supplier page: three totals, a search field, a paged table and the dialogs that open
 * over them. One list hook supplies the totals, the search text and the rows, so these parts read
 * the same state. Each dialog is open as long as its state holds a value, and closing it means
 * clearing that value. Saving and archiving go through the shop object, which can also block the
 * whole list.
 */
import { PackagePlus, Plus, Truck, Wallet } from "lucide-react";
import { archiveSupplier } from "../../../shared/events/supplier";
import { grouped } from "../../../shared/money/grouped";
import type { Supplier } from "../../../shared/records/party";
import { useAuth } from "../../core/auth";
import { useShop } from "../../core/shopServer/useShop";
import { showToast } from "../../core/showToast";
import { accountDeletion } from "../../core/text/accountDeletion";
import { rupees } from "../../core/text/rupees";
import {
  Button,
  ConfirmDeleteDialog,
  EmptyState,
  FilterBar,
  Page,
  PaginationBar,
  SearchField,
  StatCard,
  useAction,
  useFeatureGuard,
  useOpened,
} from "../../kit";
import { SupplierForm } from "./SupplierForm";
import { SupplierTable } from "./SupplierTable";
import { useSupplierList } from "./useSupplierList";

/** Whom the shop buys from, and what it owes them. */
export function Suppliers() {
  const { user } = useAuth();
  const list = useSupplierList();
  // `{}` opens the form for a new supplier and `{ supplier }` opens it for a change. The wrapper
  // is needed because `form && ...` below would show nothing if a bare missing supplier were
  // stored.
  const [form, openForm, closeForm] = useOpened<{ supplier?: Supplier }>();
  const [deleted, askToDelete, closeQuestion] = useOpened<Supplier>();
  const may = useFeatureGuard("Suppliers");
  const deletion = useAction("Could not remove supplier.", showToast.error);
  const shop = useShop("purchases");

  // The header button and the empty list share this, so both ask the same guard.
  const add = () => may("create") && openForm({});
  const payable = deleted ? list.balanceOf(deleted) : 0;
  const confirmDeletion = async () => {
    // The table opens the question without asking the guard, so the right to delete is tested
    // here. The shop may also have become blocked since the question was opened.
    if (!deleted || !may("delete") || shop.blocked) return;
    await deletion.run(async () => {
      // The call below runs only after the archive has resolved. A rejection skips it and goes to
      // `deletion`, which holds the failure text.
      await shop.perform(archiveSupplier, deleted, closeQuestion);
      closeQuestion();
    });
  };

  // The shop's panel stays outside the inert area, so it can still be used while the list is
  // blocked. The dialogs are outside it too, which is why the delete question tests `shop.blocked`
  // itself.
  return (
    <Page
      title="Supplier Management"
      subtitle="Manage supplier information and payables"
      actions={
        <Button variant="main" icon={Plus} disabled={shop.blocked} onClick={add}>
          Add Supplier
        </Button>
      }
    >
      {shop.panel}
      <div inert={shop.blocked} className="list-room">
        <div className="grid grid-cols-3 gap-2.5">
          <StatCard Icon={Truck} tone="slate" label="Total Suppliers" value={grouped(list.count)} />
          <StatCard
            Icon={Wallet}
            tone="red"
            label="Total Payables"
            value={rupees(list.payables)}
            sub={list.advances > 0 && `Less ${rupees(list.advances)} paid in advance`}
          />
          <StatCard Icon={PackagePlus} tone="emerald" label="Total Supplied" value={rupees(list.supplied)} />
        </div>
        <FilterBar>
          <SearchField
            shortcut="F1"
            label="Search suppliers"
            placeholder="Search by name, phone or company..."
            value={list.search}
            onChange={list.setSearch}
          />
        </FilterBar>
        <SupplierTable
          rows={list.pageItems}
          onEdit={(supplier) => may("edit") && openForm({ supplier })}
          onDelete={askToDelete}
          empty={
            list.count === 0 ? <NoSuppliers onAdd={add} /> : <EmptyState icon={Truck} title="No suppliers found" />
          }
        />
        <PaginationBar pages={list} itemLabel="suppliers" />
      </div>
      {form && <SupplierForm {...form} shop={shop} onClose={closeForm} />}
      <ConfirmDeleteDialog
        open={deleted !== null && !shop.blocked}
        itemType="Supplier"
        itemName={deleted?.name}
        {...(deleted && accountDeletion("supplier", deleted.name, payable, user?.role === "admin"))}
        onConfirm={confirmDeletion}
        onCancel={closeQuestion}
      />
    </Page>
  );
}

/**
 * Takes the place of the rows while `list.count` is 0. With suppliers on record, an empty table
 * only says that none were found.
 */
function NoSuppliers({ onAdd }: { onAdd(): void }) {
  return (
    <EmptyState
      icon={Truck}
      title="No suppliers yet"
      note="Add whom you buy from. Then you can enter what they deliver, and see what you owe them."
      action={
        <Button variant="main" icon={Plus} onClick={onAdd}>
          Add the first one
        </Button>
      }
    />
  );
}
