/*
 * Draws the customers page: a tab with the searchable, paged list and a tab with the payments
 * taken in a day, plus the dialogs over them. `useCustomerList` supplies rows, codes, names and
 * accounts to both tabs, while the form, the payment and the delete question each open when their
 * own state is filled. `shop.blocked` ties it together: while it is set, the lists are inert,
 * nobody can be added and no deletion goes through. Much of the rest keeps the keyboard in the
 * search field whenever a dialog or a row goes away.
 */
import { Coins, UserPlus, Users } from "lucide-react";
import { useEffect, useRef, useState } from "react";
import { removeCustomer, storeCustomerCodes } from "../../../shared/events/customer";
import type { Customer } from "../../../shared/records/party";
import { useAuth } from "../../core/auth";
import { useShop } from "../../core/shopServer/useShop";
import { showFailure } from "../../core/showFailure";
import { showToast } from "../../core/showToast";
import { performEvent } from "../../core/store/performEvent";
import { accountDeletion } from "../../core/text/accountDeletion";
import {
  Button,
  ConfirmDeleteDialog,
  Page,
  PaginationBar,
  Tabs,
  useAction,
  useFeatureGuard,
  useOpened,
} from "../../kit";
import { balanceOf } from "../accounts";
import { ReceiveCustomerPayment } from "../payments/ReceiveCustomerPayment";
import { TodayCollection } from "../payments/TodayCollection";
import { CustomerForm } from "./CustomerForm";
import { CustomerSearch } from "./CustomerSearch";
import { CustomerTable } from "./CustomerTable";
import { useCustomerList } from "./useCustomerList";

/**
 * `as const` keeps the ids literal, so the `tab` state below accepts only "customers" or
 * "collection".
 */
const TABS = [
  { id: "customers", label: "Customers", icon: Users, shortcutAction: "customers.list" },
  { id: "collection", label: "Collection", icon: Coins, shortcutAction: "customers.collection" },
] as const;

/** Who buys from the shop on account, and what they pay into it. */
export function Customers() {
  const { user, isShared, canFeature } = useAuth();
  const list = useCustomerList();
  const [tab, setTab] = useState<(typeof TABS)[number]["id"]>("customers");
  // An empty object opens the form for a new customer, one with `customer` opens it for an edit.
  const [form, openForm, closeForm] = useOpened<{ customer?: Customer }>();
  const [payment, openPayment, closePayment] = useOpened<{ payer: Customer }>();
  const [deleted, askToDelete, closeQuestion] = useOpened<Customer>();
  const [isSearching, setSearching] = useState(false);
  const search = useRef<HTMLInputElement>(null);
  const may = useFeatureGuard("Customers");
  const deletion = useAction("Could not remove customer.", showToast.error);
  const shop = useShop("accounts");
  useStoredCodes(list.customers, list.codes, !isShared && canFeature("Customers", "edit"));

  const { blocked } = shop;
  // An inert field cannot take the focus, so this has to run again when `blocked` clears. An open
  // modal keeps the focus it has.
  useEffect(() => {
    const isAsked = document.activeElement?.closest('[aria-modal="true"]');
    if (!blocked && tab === "customers" && !isAsked) search.current?.focus();
  }, [blocked, tab]);

  // The button that has opened the form is disabled while the shop server is asked, and loses the keyboard.
  useEffect(() => {
    // The body is the active element when nothing else holds the focus, so a focus that has
    // already moved on is left alone.
    if (!form && document.activeElement === document.body) search.current?.focus();
  }, [form]);

  const { marked, markedRow } = list;
  const lists = useRef<HTMLDivElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: also the first row of another page
  useEffect(() => {
    // "nearest" scrolls only when the marked row is out of view, so moving within the visible rows
    // does not make the list jump.
    lists.current?.querySelector(`[data-row="${markedRow}"]`)?.scrollIntoView({ block: "nearest" });
  }, [marked?.id, markedRow]);

  // Above zero the customer owes the shop, below zero the shop holds an advance; the text of the
  // question depends on it.
  const due = deleted ? balanceOf(list.accounts, deleted.id) : 0;
  const receive = (customer: Customer | undefined) => {
    if (customer && may("account")) openPayment({ payer: customer });
  };
  const confirmDeletion = async () => {
    // Asked again at the moment of confirming, since the shop can become blocked after the
    // question was opened.
    if (!deleted || !may("delete") || blocked) return;
    await deletion.run(async () => {
      await shop.perform(removeCustomer, deleted, closeQuestion);
      closeQuestion();
      // The button that asked has gone with its row.
      requestAnimationFrame(() => search.current?.focus());
    });
  };

  return (
    <Page
      title="Customers"
      subtitle={`${list.count} total customers`}
      actions={
        <Button
          variant="main"
          icon={UserPlus}
          disabled={blocked}
          data-shortcut-action="customers.add"
          onClick={() => may("create") && openForm({})}
        >
          Add Customer
        </Button>
      }
    >
      {shop.panel}
      <div ref={lists} inert={blocked} className="list-room">
        <Tabs fill label="Customers sections" tabs={TABS} value={tab} onChange={(id) => setTab(id)}>
          {tab === "collection" ? (
            <TodayCollection names={list.names} codes={list.codes} customers={list.customers} />
          ) : (
            <>
              <CustomerSearch ref={search} list={list} onReceive={receive} onFocusChange={setSearching} />
              <CustomerTable
                list={list}
                isMarking={isSearching}
                onReceive={openPayment}
                onEdit={openForm}
                onDelete={askToDelete}
              />
              <PaginationBar pages={list} itemLabel="customers" />
            </>
          )}
        </Tabs>
      </div>
      {form && <CustomerForm {...form} customers={list.customers} shop={shop} onClose={closeForm} />}
      {payment && (
        <ReceiveCustomerPayment
          customerId={String(payment.payer.id)}
          customerName={payment.payer.name}
          onSaved={() => list.choose({ search: "" })}
          onClose={() => {
            // The effect that returns the focus watches `form` alone, so closing a payment has to
            // do it here.
            closePayment();
            search.current?.focus();
          }}
        />
      )}
      <ConfirmDeleteDialog
        open={deleted !== null && !blocked}
        itemType="Customer"
        itemName={deleted?.name}
        {...(deleted && accountDeletion("customer", deleted.name, due, user?.role === "admin"))}
        onConfirm={confirmDeletion}
        onCancel={closeQuestion}
      />
    </Page>
  );
}

/** Stores the codes that the list shows: customers from older data have none, or one that another has as well. */
function useStoredCodes(customers: readonly Customer[], codes: ReadonlyMap<string, string>, mayStore: boolean): void {
  useEffect(() => {
    // A stored "c007" that the list shows as "C007" counts as different and is written. Once
    // stored and shown codes agree, nothing more is sent, which ends the cycle of storing and
    // rendering. An empty list stores nothing.
    if (!mayStore || customers.every(({ id, customerCode }) => codes.get(String(id)) === customerCode)) return;
    performEvent(storeCustomerCodes, undefined).catch((failure) =>
      showFailure(failure, "The customer IDs could not be saved."),
    );
  }, [customers, codes, mayStore]);
}
