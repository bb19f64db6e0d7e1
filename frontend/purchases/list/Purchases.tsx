/*
 * Shows the purchases list with its filters and details, and runs what can be done to a purchase:
 * view, edit, give back, delete. The viewed purchase is held by its id, the edited one and the one
 * to delete as values. usePurchaseList supplies rows and figures, while usePurchaseWork makes the
 * changes and tells through `blocked` when the rest must wait. An address with a product leads on
 * to the page for a new purchase; one with a purchase opens its details here.
 */
import { PackagePlus, PackageSearch, Plus } from "lucide-react";
import { useEffect, useEffectEvent, useState } from "react";
import { Navigate, useLocation, useNavigate, useSearchParams } from "react-router";
import type { Purchase } from "../../../shared/records/purchase";
import {
  Button,
  ConfirmDeleteDialog,
  DateRangeFilter,
  EmptyState,
  ErrorLine,
  FilterBar,
  Page,
  PaginationBar,
  SelectField,
  useFeatureGuard,
} from "../../kit";
import { PurchaseForm } from "../form/PurchaseForm";
import { entryOf, type PurchaseEntry } from "../form/purchaseEntry";
import { unitsOf } from "../form/unitsOf";
import { useCountNotice } from "../useCountNotice";
import { usePurchaseWork } from "../usePurchaseWork";
import { PurchaseDetails } from "./PurchaseDetails";
import { PurchaseSearchFields } from "./PurchaseSearchFields";
import { PurchaseSummary } from "./PurchaseSummary";
import { PurchaseTable } from "./PurchaseTable";
import { ReviewNotice } from "./ReviewNotice";
import { usePurchaseList } from "./usePurchaseList";
import "./purchaseList.css";

/** What the shop has bought, and from whom. The address may name the purchase to show. */
export function Purchases() {
  const { search: address, state } = useLocation();
  const navigate = useNavigate();
  const list = usePurchaseList();
  const [viewedId, view] = useState<string>();
  const [edited, edit] = useState<PurchaseEntry>();
  const [deleted, askToDelete] = useState<Purchase>();
  const may = useFeatureGuard("Purchases");
  const work = usePurchaseWork();
  const countNotice = useCountNotice(deleted);
  // This and the other hooks stand above the early returns below, because React needs the same
  // hooks in the same order at each render.
  useLinkedPurchase(view);

  // A new purchase has a page of its own.
  if (new URLSearchParams(address).has("productId")) {
    // The address part still has its question mark, so "?productId=5" becomes
    // "/purchases/new?productId=5". Without `replace` the back button would land here and be sent
    // forward again.
    return <Navigate to={`/purchases/new${address}`} state={state} replace />;
  }
  // The form takes the place of the whole list, but this component stays mounted. Filters and the
  // viewed id therefore are as they were once the form closes.
  if (edited) {
    return (
      <PurchaseForm
        key={edited.id}
        opened={edited}
        isNew={false}
        work={work}
        backLabel="Back to purchases"
        onClose={() => edit(undefined)}
      />
    );
  }

  // Looked up among all purchases, not the rows on the page, so the details stay open when a
  // filter hides the row. They show the record as last loaded, and close when its id is no longer
  // in the list.
  const viewed = list.purchases.find(({ id }) => id === viewedId);
  // Clears the view only if it still shows this purchase. If another one was opened while the work
  // ran, that one stays open.
  const leave = ({ id }: Purchase) => view((now) => (now === id ? undefined : now));
  const open = async (purchase: Purchase) => {
    if (!may("edit")) return;
    // A failed read is logged and leaves `units` undefined; the form still opens, with an entry
    // made without them.
    const units = await unitsOf(purchase).catch((error) => void console.error("Its units could not be read.", error));
    edit(entryOf(purchase, units));
  };
  const giveBack = async (purchase: Purchase) => {
    // The work gets `leave` as a callback, and it is called again after a success. Once the view
    // is cleared, a second call changes nothing.
    if (may("edit") && (await work.giveBack(purchase, () => leave(purchase)))) leave(purchase);
  };
  const remove = async () => {
    if (!deleted || !may("delete")) return;
    // Compares with the purchase this run began with, so a question that was meanwhile asked about
    // another purchase is not closed by the end of this one.
    const close = () => {
      askToDelete((now) => (now === deleted ? undefined : now));
      leave(deleted);
    };
    if (await work.remove(deleted, close)) close();
  };

  const add = () => may("create") && navigate("/purchases/new", { state: { returnTo: "/purchases" } });

  // While work is blocked or the list is loading, the figures, filters, table and details are
  // inert: visible, but out of reach of mouse and keyboard. The work's panel stands outside that
  // part and stays usable. The delete dialog is closed while blocked although `deleted` stays set,
  // so it can come back if the work ends without closing it.
  return (
    <Page
      title="Purchases"
      subtitle="Track supplier orders and inventory purchases"
      actions={
        <Button variant="main" icon={Plus} disabled={work.blocked} data-shortcut-action="purchases.new" onClick={add}>
          New Purchase
        </Button>
      }
    >
      {work.panel}
      <ErrorLine>{list.error}</ErrorLine>
      <ReviewNotice purchases={list.purchases} />
      <div inert={work.blocked || list.loading} className="list-room">
        <PurchaseSummary {...list.figures} />
        <FilterBar>
          <PurchaseSearchFields search={list.search} onSearch={list.setSearch} />
          <div className="w-36">
            <SelectField hideLabel label="Filter by status" value={list.status} onChange={list.setStatus}>
              <option value="All">All Status</option>
              <option>Received</option>
              <option>Pending</option>
              <option>Cancelled</option>
            </SelectField>
          </div>
          <DateRangeFilter {...list.range} />
        </FilterBar>
        <div className="purchase-split">
          <div className="list-room">
            <PurchaseTable
              rows={list.pageItems}
              empty={<NoPurchases list={list} onAdd={add} />}
              viewed={viewed?.id}
              onView={({ id }) => view(id === viewedId ? undefined : id)}
              onDelete={askToDelete}
            />
            <PaginationBar pages={list} itemLabel="purchases" />
          </div>
          {viewed && (
            <PurchaseDetails
              key={viewed.id}
              purchase={viewed}
              onEdit={() => open(viewed)}
              onReturn={() => giveBack(viewed)}
              onClose={() => view(undefined)}
            />
          )}
        </div>
      </div>
      <ConfirmDeleteDialog
        open={deleted !== undefined && !work.blocked}
        itemType="Purchase"
        itemName={deleted && `${deleted.invoice} — ${deleted.supplier}`}
        customMessage={deleted && deletionMessage(deleted, [work.drawerNotice(deleted), countNotice])}
        onConfirm={remove}
        onCancel={() => askToDelete(undefined)}
      />
    </Page>
  );
}

/**
 * The order of the cases matters. While loading, the list is still empty and would be taken for a
 * shop that has bought nothing. The second case looks at all purchases rather than the filtered
 * rows, which leaves the last one for filters that match none.
 */
function NoPurchases({ list, onAdd }: { list: ReturnType<typeof usePurchaseList>; onAdd(): void }) {
  const { purchases, loading, range } = list;
  if (loading) return <EmptyState icon={PackageSearch} title="Loading purchases…" />;
  if (purchases.length === 0) {
    return (
      <EmptyState
        icon={PackagePlus}
        title="No purchases yet"
        note="Enter what a supplier has delivered: it comes into stock at what it has cost."
        action={
          <Button variant="main" icon={Plus} onClick={onAdd}>
            Enter a delivery
          </Button>
        }
      />
    );
  }
  // The button lifts only the dates, so it is offered only when a date bound is set. It would not
  // help against a status or a search that matches nothing.
  const isNarrow = Boolean(range.from || range.to);
  return (
    <EmptyState
      icon={PackageSearch}
      title="No purchases found"
      action={isNarrow && <Button onClick={() => range.setPreset("all")}>Look in all time</Button>}
    />
  );
}

/**
 * Words the question by what the deletion will do. Only a received purchase gets the notices,
 * joined behind the reversal text with the empty ones left out.
 */
function deletionMessage({ status, serverRevision }: Purchase, notices: readonly string[]): string | undefined {
  if (status === "Received") {
    const reversal =
      "This purchase already updated stock and the ledger. It cannot be deleted — this will cancel it, reverse the " +
      "stock it added and reverse the ledger/cash entry, and keep the record marked Cancelled.";
    return [reversal, ...notices].filter(Boolean).join(" ");
  }
  // Without a server revision there is no text of its own for the dialog.
  if (serverRevision === undefined) return undefined;
  return (
    "Cancel this pending purchase and keep its record in shared shop history? " +
    "No received stock or payment will be changed."
  );
}

/** Calls back with the purchase that a link names. The same link works again later. */
function useLinkedPurchase(follow: (id: string) => void): void {
  const [address, setAddress] = useSearchParams();
  const id = address.get("purchase");
  // An effect event reads the latest `follow` and `setAddress` without making them dependencies,
  // so the effect runs for a changed id and not for each new function.
  const followOnce = useEffectEvent(() => {
    if (!id) return;
    follow(id);
    // Empties the whole query, not just this entry. The id goes from "1" to null, so the same link
    // counts as a change when it comes again. `replace` keeps the emptied address from adding a
    // step to the history.
    setAddress({}, { replace: true });
  });
  useEffect(() => {
    if (id) followOnce();
  }, [id]);
}
