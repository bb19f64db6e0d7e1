import type { ReportPeriod } from "./reportFile";

/** A name as it stands in the names of files. Some are typed, and no path may come of them. */
export const fileSlug = (name: string): string => name.toLowerCase().replace(/[^\p{L}\p{N}._-]+/gu, "-");

/** How a table is called in the heading of its pages, and the name of its file. */
export interface TableTitle {
  title: string;
  filename: string;
}

/** `dated`: the period that it is of, or the day on which a table of the present is made; without one it has no date. */
export function datedTitle(name: string, dated?: ReportPeriod | string): TableTitle {
  const days = typeof dated === "object" ? [dated.from || "all", dated.to || "latest"] : dated ? [dated] : [];
  return {
    title: [name, days.join(" to ")].filter(Boolean).join(" "),
    filename: `${[fileSlug(name), ...days].join("-")}.csv`,
  };
}
