import { remember } from "./boundedCache";

const normalized = new Map<string, string>();

/**
 * The form in which all searches and codes are compared: letter case, spacing, and the Arabic and Urdu forms of the
 * same letter or digit make no difference.
 */
export function normalizeSearch(value: unknown): string {
  const text = String(value ?? "");
  return normalized.get(text) ?? remember(normalized, text, isPlain(text) ? tidy(text) : normalizeUnicode(text));
}

/** ASCII, and the dot between the parts of the shop's own labels. */
function isPlain(text: string): boolean {
  return /^[ -~·]*$/.test(text);
}

function tidy(text: string): string {
  const small = text.toLowerCase().trim();
  return /\s\s|[^\S ]/.test(small) ? small.replace(/\s+/g, " ") : small;
}

/** The full normalisation, for texts beyond plain ASCII. */
function normalizeUnicode(text: string): string {
  return tidy(
    text
      .normalize("NFKC")
      .replace(/[\u0660-\u0669]/g, (digit) => String(digit.charCodeAt(0) - 0x0660))
      .replace(/[\u06f0-\u06f9]/g, (digit) => String(digit.charCodeAt(0) - 0x06f0))
      .replace(/[\u064a\u0649]/g, "\u06cc") // yeh and alef maksura to Farsi yeh
      .replace(/\u0643/g, "\u06a9") // kaf to keheh
      .replace(/[\u064b-\u065f]|\u0670|\u0640/g, ""), // vowel marks, superscript alef, tatweel
  );
}

/** The search for what has this text anywhere inside: for where nothing begins with it. */
export const within = (search: string): string => `*${search.trim()}`;

/** Stands between searches. Nobody can type it. */
const OR = "\u001f";

/** A search that finds what any of these finds. */
export const anyOf = (searches: readonly string[]): string => searches.join(OR);

/** The searches that a normalised text consists of: mostly itself alone. */
export const searchesIn = (text: string): readonly string[] => text.split(OR);
