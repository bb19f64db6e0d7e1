/*
 * Turns figures that the caller has already worked out into alert records, with a wording, a
 * severity and the page where the matter is dealt with. buildNotifications joins rates, late card
 * bills, the return window, licences and stock into one list, while lost records and lost counts
 * have functions of their own, so that a caller can leave them out. The functions hold no state
 * and get their days and amounts as parameters. What ties an alert to its earlier self is the id:
 * withReadMarks compares ids, so the facts put into an id decide when a read alert turns unread
 * again.
 */
import { wholeRupees } from "../../../shared/money/money";
import type { LostRecord } from "../../../shared/shopServer/restoredShop";
import type { AgriLicence } from "../../core/settings";
import { lostCountsText, lostSums } from "../../core/shopServer/lostTexts";
import { formatDate, howMany } from "../../core/text/format";
import { formatMoney } from "../../core/text/rupees";

export interface Notification {
  /** A change that should be read anew brings another id. */
  id: string;
  type: "warn" | "error";
  title: string;
  message: string;
  read: boolean;
  /** Where the matter can be seen to. */
  path: string;
}

/** What the shop has of an article. */
export interface StockedArticle {
  /** Of its first row: a sold phone must not bring a new alert. */
  id: number;
  name: string;
  stock: number;
  lowStockLimit: number;
}

export type LicenceAlert = AgriLicence & {
  /** Negative when the licence has expired. */
  daysLeft: number;
};

/** Everything that the shop should see to, the rarest matters first. */
export function buildNotifications(
  articles: readonly StockedArticle[],
  licences: readonly LicenceAlert[] = [],
  returnWindow = { count: 0, days: 0 },
  kissanLate = { count: 0, amount: 0, days: 0 },
  ratesSince?: string,
): Notification[] {
  // The order written here is the order of the result, as nothing sorts it afterwards. With a
  // limit of 5, a stock of 0 is out, 5 is low and 6 brings nothing; a stock below zero passes
  // neither filter.
  const alerts = [
    ...(ratesSince ? [ratesAlert(ratesSince)] : []),
    ...(kissanLate.count > 0 ? [kissanCardAlert(kissanLate)] : []),
    ...(returnWindow.count > 0 ? [returnAlert(returnWindow)] : []),
    ...licences.map(licenceAlert),
    ...articles.filter(({ stock }) => stock === 0).map(outOfStockAlert),
    ...articles.filter(({ stock, lowStockLimit }) => stock > 0 && stock <= lowStockLimit).map(lowStockAlert),
  ];
  return alerts.map((alert) => ({ ...alert, read: false }));
}

/**
 * The builders below leave out the read mark, which buildNotifications adds in one place.
 */
type Alert = Omit<Notification, "read">;

/** Until somebody has seen to them, these are in no total, stock or account. */
export function lostRecordsAlert(lost: readonly LostRecord[]): Notification[] {
  if (lost.length === 0) return [];
  // The same text goes into the id and the message, so losses that add up differently make a new,
  // unread alert.
  const sums = lostSums(lost);
  return [
    {
      id: `lost-${sums}`,
      type: "error",
      title: "Bills or payments are missing",
      message: `The shop was brought back from a copy that lacks ${sums}. See which, and enter them again.`,
      read: false,
      path: "/pos/orders",
    },
  ];
}

/** What was counted goes with the goods that it was counted for. */
export function lostCountsAlert(names: readonly string[]): Notification[] {
  if (names.length === 0) return [];
  // An array in a template is joined with commas: the names A and B give "counts-A,B", and a
  // further name gives another id.
  return [
    {
      id: `counts-${names}`,
      type: "warn",
      title: "Count the stock again",
      message: lostCountsText(names),
      read: false,
      path: "/inventory/stock-audit",
    },
  ];
}

function kissanCardAlert({ count, amount, days }: { count: number; amount: number; days: number }): Alert {
  // The id and the message share the whole rupees: 1500.4 becomes 1500 in both, so a change of
  // paisa that leaves this number alone keeps the alert read.
  const rupees = wholeRupees(amount);
  return {
    id: `kissan-late-${count}-${rupees}`,
    type: "warn",
    title: "Kissan Card money waiting",
    message: `${howMany(count, "Kissan Card bill")} (${formatMoney(rupees)}) not paid by the bank for ${days}+ days. Mark them received when the money comes.`,
    path: "/sales-history?kissan=1",
  };
}

const ratesAlert = (day: string): Alert => ({
  id: `rates-${day}`,
  type: "warn",
  title: "New rates are waiting",
  message: `The rates planned for ${formatDate(day)} apply when an administrator signs in at this PC. Until then the old ones are charged.`,
  path: "/reports",
});

function returnAlert({ count, days }: { count: number; days: number }): Alert {
  return {
    id: `return-window-${count}-${days}`,
    type: "warn",
    title: "Return before expiry",
    message: `${howMany(count, "batch", "batches")} in stock expire within ${days} days. Return or replace them with the company in time.`,
    path: "/inventory?view=expiry",
  };
}

function licenceAlert({ label, number, expiry, daysLeft }: LicenceAlert): Alert {
  const name = number ? `${label} ${number}` : label;
  // The first text that applies wins: -3 days gives "expired on", 0 gives "expires today", and 1
  // falls through to "expires on … (1 day)".
  const state =
    (daysLeft < 0 && `expired on ${expiry}`) ||
    (daysLeft === 0 && "expires today") ||
    `expires on ${expiry} (${howMany(daysLeft, "day")})`;
  // The days left are not part of the id, so the daily countdown does not make a read alert
  // unread. A new expiry date does.
  return {
    id: `licence-${label}-${expiry}`,
    type: daysLeft < 0 ? "error" : "warn",
    title: daysLeft < 0 ? "Licence expired" : "Licence renewal due",
    message: `${name} ${state}. Renew it on the government portal, then update the date in Settings → POS.`,
    path: "/settings?tab=pos",
  };
}

const stockPath = ({ id }: StockedArticle) => `/inventory/adjustment?productId=${id}`;

const outOfStockAlert = (item: StockedArticle): Alert => ({
  id: `oos-${item.id}`,
  type: "error",
  title: "Out of Stock",
  message: `${item.name} has 0 units remaining.`,
  path: stockPath(item),
});

/**
 * The stock is not in the id, so a fall from 5 to 4 keeps the alert read. At 0 the other prefix,
 * "oos-", makes it a new one.
 */
const lowStockAlert = (item: StockedArticle): Alert => ({
  id: `ls-${item.id}`,
  type: "warn",
  title: "Low Stock",
  message: `${item.name} has only ${item.stock} units left.`,
  path: stockPath(item),
});
