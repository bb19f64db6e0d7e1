/** What a day's report can tell, in the order in which it is told and offered. */
export const DAILY_EMAIL_SECTIONS = [
  { key: "sales", label: "Sales summary" },
  { key: "returns", label: "Returns and cancellations" },
  { key: "billChanges", label: "Discounts, trade offers and edited bills" },
  { key: "payments", label: "Payment breakdown" },
  { key: "drawer", label: "Cash drawer" },
  { key: "profit", label: "Profit and expenses" },
  { key: "credit", label: "Credit" },
  { key: "stock", label: "Stock alerts" },
  { key: "topItems", label: "Top 5 items" },
  { key: "cashiers", label: "Sales by cashier" },
  { key: "bills", label: "Bill-wise details in PDF" },
] as const;

export type ReportSection = (typeof DAILY_EMAIL_SECTIONS)[number]["key"];
export type ReportSections = Record<ReportSection, boolean>;

/** A section with its name, as the screens offer it. */
export type OfferedSection = (typeof DAILY_EMAIL_SECTIONS)[number];

/** What somebody who only looks after one till is never told of the shop. */
const SHOP_ONLY: readonly ReportSection[] = ["drawer", "profit", "credit", "stock", "topItems"];

export function sectionsWhere(isOn: (section: ReportSection) => boolean): ReportSections {
  return Object.fromEntries(DAILY_EMAIL_SECTIONS.map(({ key }) => [key, isOn(key)])) as ReportSections;
}

/** The sections of an e-mail: whatever isn't stored as off is on. */
export function dailyEmailSections(stored: unknown): ReportSections {
  const map = (stored ?? {}) as Partial<ReportSections>;
  return sectionsWhere((section) => map[section] !== false);
}

/** What somebody receives by e-mail. */
export function recipientSections({ sections, scope }: { sections?: unknown; scope?: string }): ReportSections {
  const chosen = dailyEmailSections(sections);
  return sectionsWhere((section) => chosen[section] && !(scope === "cashier" && SHOP_ONLY.includes(section)));
}
