import type { FieldCondition } from "./types";

/** What an agricultural product is, as stored; the labels are what people read. */
export const AGRI_KINDS = ["Khaad", "Spray", "Beej", "Other"] as const;

export const AGRI_KIND_LABELS: Readonly<Record<string, string>> = {
  Khaad: "Fertilizer",
  Spray: "Pesticide",
  Beej: "Seed",
  Other: "Other",
};

export const SPRAY: FieldCondition = { key: "product_kind", values: ["Spray"] };
export const BEEJ: FieldCondition = { key: "product_kind", values: ["Beej"] };
export const INPUTS: FieldCondition = { key: "product_kind", values: ["Khaad", "Spray", "Beej"] };

const KIND_WORDS = new Map([
  ["fertilizer", "Khaad"],
  ["fertiliser", "Khaad"],
  ["khaad", "Khaad"],
  ["khad", "Khaad"],
  ["pesticide", "Spray"],
  ["spray", "Spray"],
  ["zehar", "Spray"],
  ["insecticide", "Spray"],
  ["fungicide", "Spray"],
  ["weedicide", "Spray"],
  ["herbicide", "Spray"],
  ["seed", "Beej"],
  ["seeds", "Beej"],
  ["beej", "Beej"],
  ["other", "Other"],
]);

/** The display label of a stored product kind; an unknown kind is shown as it is. */
export function agriKindLabel(kind: string | null | undefined): string {
  if (!kind) return "";
  return Object.hasOwn(AGRI_KIND_LABELS, kind) ? (AGRI_KIND_LABELS[kind] ?? kind) : kind;
}

/** The stored product kind behind a typed or imported word; an unknown word comes back trimmed. */
export function agriKindValue(typed: string): string {
  const word = typed.trim();
  return KIND_WORDS.get(word.toLowerCase()) ?? word;
}
