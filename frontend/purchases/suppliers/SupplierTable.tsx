/*
 * Lists suppliers with their contact details, balance and total supplied. Each row brings its sums
 * ready made, so the cells only format them. The ledger opens by a link, while editing and
 * deleting are handed to the caller with the supplier record; the table changes nothing itself and
 * keeps no state.
 */
import type { ReactNode } from "react";
import { Link } from "react-router";
import type { Supplier } from "../../../shared/records/party";
import { rupees } from "../../core/text/rupees";
import { Badge, type Column, DataTable, LongText, RowButtons } from "../../kit";
import type { SupplierRow } from "./useSupplierList";

interface Props {
  rows: readonly SupplierRow[];
  /**
   * Gets the supplier record, not the row, so the caller doesn't receive the sums that belong to
   * it.
   */
  onEdit(supplier: Supplier): void;
  onDelete(supplier: Supplier): void;
  /** Said while there are none. */
  empty: ReactNode;
}

/**
 * Company, email and city may be missing from a record; the default covers undefined only.
 */
const text = (value = "") => <LongText>{value}</LongText>;

export function SupplierTable({ rows, onEdit, onDelete, empty }: Props) {
  // Built inside the component because the last column's buttons call `onEdit` and `onDelete` from
  // the props.
  const columns: Column<SupplierRow>[] = [
    {
      key: "name",
      title: "Name",
      cell: ({ supplier: { name } }) => (
        <div className="font-semibold">
          <LongText>{name}</LongText>
        </div>
      ),
    },
    { key: "company", title: "Company", width: "7.5rem", gives: true, cell: ({ supplier }) => text(supplier.company) },
    { key: "phone", title: "Phone", width: "7.5rem", cell: ({ supplier }) => supplier.phone },
    { key: "email", title: "Email", width: "7.5rem", gives: true, cell: ({ supplier }) => text(supplier.email) },
    { key: "city", title: "City", width: "5.75rem", gives: true, cell: ({ supplier }) => text(supplier.city) },
    {
      key: "balance",
      title: "Balance",
      width: "8rem",
      right: true,
      // A positive balance is what the shop owes, a negative one what it has paid ahead. 300 shows
      // as 300 in the warning colour; -500 shows as 0 with "Advance 500" below it, so a minus sign
      // never appears. Zero takes the good colour.
      cell: ({ balance }) => (
        <>
          <span className={balance > 0 ? "font-semibold text-bad" : "text-good"}>{rupees(Math.max(0, balance))}</span>
          {balance < 0 && <div className="text-sm whitespace-normal text-good">{`Advance ${rupees(-balance)}`}</div>}
        </>
      ),
    },
    {
      key: "supplied",
      title: "Total Supplied",
      width: "8rem",
      right: true,
      spare: true,
      cell: ({ supplied }) => rupees(supplied),
    },
    {
      key: "status",
      title: "Status",
      width: "5rem",
      // A record without a status counts as Active. Any other value is shown as it stands, in the
      // neutral tone.
      cell: ({ supplier: { status = "Active" } }) => (
        <Badge tone={status === "Active" ? "good" : "neutral"}>{status}</Badge>
      ),
    },
    {
      key: "actions",
      title: "Actions",
      width: "9rem",
      right: true,
      // The supplier's name goes into the labels, since otherwise a screen reader would read the
      // same words in every row.
      cell: ({ supplier }) => (
        <div className="flex items-center justify-end gap-0.5">
          <Link
            to={`/suppliers/${supplier.id}/ledger`}
            aria-label={`Ledger of ${supplier.name}`}
            className="btn btn-sm"
          >
            Ledger
          </Link>
          <RowButtons
            name={supplier.name}
            className="size-7"
            onEdit={() => onEdit(supplier)}
            onDelete={() => onDelete(supplier)}
          />
        </div>
      ),
    },
  ];
  // The supplier's id is the row key, so it must be unique within `rows`.
  return (
    <DataTable label="Suppliers" columns={columns} rows={rows} rowKey={({ supplier }) => supplier.id} empty={empty} />
  );
}
