/*
 * Column definitions for claim rows, shared as constants so that registers can put them together
 * as they need. An empty company or batch shows a dash, and an expiry that is no full date is
 * shown as it was entered.
 */
import type { ClaimRow } from "../../../shared/agri/registerRows";
import { grouped } from "../../../shared/money/grouped";
import { formatDate } from "../../core/text/format";
import { type Column, LongText } from "../../kit";
import { expiryDay, orDash } from "./registerText";

export const COMPANY: Column<ClaimRow> = {
  key: "company",
  title: "Company",
  width: "9rem",
  gives: true,
  cell: ({ company }) => <LongText>{orDash(company)}</LongText>,
};

/**
 * The date goes straight to formatDate, without the dash that other columns use for empty text.
 */
export const DATE: Column<ClaimRow> = {
  key: "date",
  title: "Date",
  width: "6.5rem",
  cell: ({ date }) => formatDate(date),
};

/** What was taken out of the stock. */
export const GOODS: readonly Column<ClaimRow>[] = [
  { key: "product", title: "Product", cell: ({ product }) => <LongText>{product}</LongText> },
  { key: "batch", title: "Batch", width: "6rem", cell: ({ batch }) => orDash(batch) },
  { key: "expiry", title: "Expiry", width: "6.5rem", cell: ({ expiry }) => expiryDay(expiry) },
  { key: "quantity", title: "Qty", width: "4.5rem", right: true, cell: (row) => grouped(row.quantity) },
];
