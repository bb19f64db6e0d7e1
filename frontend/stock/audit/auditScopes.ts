/*
 * Holds the words, icon and colour for each scope of an audit, so that badge, review and printed
 * report describe it alike. The godown's name is passed in at each call, because the shop chooses
 * it.
 */
import { Boxes, ClipboardList, type LucideIcon, Store, Warehouse } from "lucide-react";
import type { AuditScope, Place } from "../../../shared/events/stockAuditEntries";
import type { Tone } from "../../kit";

export const placeName = (place: Place, godown: string): string => (place === "shop" ? "Shop" : godown);

export interface ScopeInfo {
  title: string;
  /** What is to be counted. */
  counting: string;
  /** What becomes of the rest. */
  keeping: string;
  /**
   * Capitalised so that it can be used directly as a JSX tag after destructuring.
   */
  Icon: LucideIcon;
  tone: Tone;
}

/** How an audit of this scope presents itself; `godown` is the name that the shop gave its godown. */
export function scopeInfo(scope: AuditScope, godown: string): ScopeInfo {
  switch (scope) {
    case "shop":
      return {
        title: "Shop only",
        counting: "Count what is in the shop.",
        keeping: `${godown} stock stays exactly as it is.`,
        Icon: Store,
        tone: "sky",
      };
    case "godown":
      return {
        title: `${godown} only`,
        counting: `Count what is in the ${godown}.`,
        keeping: "Shop stock stays exactly as it is.",
        Icon: Warehouse,
        tone: "teal",
      };
    case "both":
      return {
        title: `Shop + ${godown}`,
        counting: "Count both places separately.",
        keeping: "The total is added up for you.",
        Icon: Boxes,
        tone: "violet",
      };
    // Audits without a scope end up here. Their `counting` says what the numbers mean, which is
    // why review and report show it in place of `keeping`.
    default:
      return {
        title: "Total stock",
        counting: "Each count is the total stock.",
        keeping: "This audit was created before shop and godown counting.",
        Icon: ClipboardList,
        tone: "slate",
      };
  }
}
