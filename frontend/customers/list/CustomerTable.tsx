/*
 * Draws one page of customers with their balance, overdue amount and purchases, and the buttons
 * for each row. The list hook supplies the page and the figures, which are looked up by customer
 * id while a cell is drawn. What a button does is left to the callbacks; receiving and editing ask
 * for the user's right first. The columns are memoised, so steady callbacks and figures spare the
 * rows from being drawn again.
 */
import { Users } from "lucide-react";
import { useMemo } from "react";
import { Link } from "react-router";
import { customerPurchaseTotal } from "../../../shared/events/customerAccount";
import type { Customer } from "../../../shared/records/party";
import { rupees } from "../../core/text/rupees";
import { Badge, Button, type Column, DataTable, EmptyState, LongText, RowButtons, useFeatureGuard } from "../../kit";
import { AccountBalance } from "../AccountBalance";
import { balanceOf } from "../accounts";
import type { useCustomerList } from "./useCustomerList";

interface Props {
  list: ReturnType<typeof useCustomerList>;
  /** Enter in the search takes the marked row; there is none while the search isn't used. */
  isMarking: boolean;
  // These stay the same: the rows are drawn anew only when they say something else.
  onReceive(payment: { payer: Customer }): void;
  onEdit(form: { customer: Customer }): void;
  onDelete(customer: Customer): void;
}

export function CustomerTable({ list, isMarking, onReceive, onEdit, onDelete }: Props) {
  // Codes, overdue amounts and purchases are keyed by the id as text, while a customer's id may be
  // a number; hence the String(id) in the cells.
  const { codes, accounts, overdue, purchases, pageItems, markedRow } = list;
  const may = useFeatureGuard("Customers");
  // Each value that a cell reads from outside its row must be among the dependencies, or the cells
  // would go on showing old figures or calling old callbacks.
  const columns = useMemo(() => {
    const told: Column<Customer>[] = [
      { key: "code", title: "Customer ID", width: "5.25rem", cell: ({ id }) => codes.get(String(id)) },
      {
        key: "name",
        title: "Name",
        cell: ({ name }) => (
          <div className="font-semibold">
            <LongText>{name}</LongText>
          </div>
        ),
      },
      { key: "phone", title: "Phone", width: "8.25rem", cell: ({ phone }) => phone },
      {
        key: "city",
        title: "City",
        width: "6.25rem",
        gives: true,
        spare: true,
        // A customer without a city gets an empty text, as LongText is to have something to show.
        cell: ({ city = "" }) => <LongText>{city}</LongText>,
      },
      {
        key: "purchases",
        title: "Total Purchases",
        width: "8rem",
        right: true,
        spare: true,
        // Stays empty while there are no purchases to look in, instead of showing a total that
        // lacks them. Once they are there, the customer's stored total and the looked-up purchases
        // are put together.
        cell: ({ id, totalPurchases }) =>
          purchases && rupees(customerPurchaseTotal(totalPurchases, purchases[String(id)])),
      },
      {
        key: "balance",
        title: "Balance",
        width: "8.75rem",
        right: true,
        // A customer who isn't in the overdue map counts as zero, and then the second line is left
        // out.
        cell: ({ id }) => (
          <>
            <AccountBalance balance={balanceOf(accounts, id)} />
            <Overdue amount={overdue.get(String(id)) ?? 0} />
          </>
        ),
      },
      {
        key: "status",
        title: "Status",
        width: "5rem",
        cell: ({ status }) => <Badge tone={status === "Active" ? "good" : "neutral"}>{status}</Badge>,
      },
    ];
    // Kept apart from the columns that tell something, and added last so that it stands at the
    // right end.
    const actions: Column<Customer> = {
      key: "actions",
      title: "Actions",
      width: "16.25rem",
      right: true,
      // The payment form is told who pays by the customer object itself, so the receiver needs no
      // search by id.
      cell: (customer) => (
        <div className="flex items-center justify-end gap-0.5">
          <Button
            size="sm"
            aria-label={`Receive Payment from ${customer.name}`}
            onClick={() => may("account") && onReceive({ payer: customer })}
          >
            Receive Payment
          </Button>
          <Link
            to={`/customers/${customer.id}/ledger`}
            aria-label={`Ledger of ${customer.name}`}
            className="btn btn-sm"
          >
            Ledger
          </Link>
          <RowButtons
            name={customer.name}
            className="size-7"
            onEdit={() => may("edit") && onEdit({ customer })}
            onDelete={() => onDelete(customer)}
          />
        </div>
      ),
    };
    return [...told, actions];
  }, [codes, accounts, overdue, purchases, may, onReceive, onEdit, onDelete]);
  // Rows are keyed by their place on the page, so turning the page fills the same rows with other
  // customers. An empty table has two reasons: no customers at all, which brings the advice to add
  // some, or filters that match nobody.
  return (
    <DataTable
      label="Customers"
      columns={columns}
      rows={pageItems}
      rowKey={(_, place) => place}
      chosen={isMarking ? markedRow : undefined}
      empty={
        list.count === 0 ? (
          <EmptyState
            icon={Users}
            title="No customers yet"
            note="Press Add Customer for everybody who buys on account. The sale screen adds new ones as well."
          />
        ) : (
          <EmptyState icon={Users} title="No customers found" />
        )
      }
    />
  );
}

/**
 * For zero or less this gives false, which React draws as nothing.
 */
function Overdue({ amount }: { amount: number }) {
  return amount > 0 && <div className="text-sm text-bad">{`Overdue ${rupees(amount)}`}</div>;
}
