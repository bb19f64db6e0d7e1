import { useState } from "react";
import type { ImportPreview, SentMapping, TEXT_ENCODINGS } from "../../../shared/import/importProtocol";
import { usualSelection } from "./importChoices";

/** How the texts of old tables are written, as people know it. */
export const ENCODINGS: Readonly<Record<(typeof TEXT_ENCODINGS)[number], string>> = {
  "windows-1256": "Urdu / Arabic",
  "windows-1252": "English / Western languages",
  cp720: "Old DOS Arabic — option 1",
  cp864: "Old DOS Arabic — option 2",
  "utf-8": "Unicode / modern text",
};
export type TextEncoding = keyof typeof ENCODINGS;

interface Choice {
  selected: readonly string[];
  /** Made by hand, for programs that nobody knows. */
  mappings: readonly SentMapping[];
  mode: "merge" | "replace";
  /** Somebody knows that replaced records are gone. */
  isReplaceConfirmed: boolean;
  /** The branch of the old program. Empty while one is to be chosen. */
  shopId: string;
  encoding: TextEncoding;
  applyShopProfile: boolean;
}

const NOTHING: Choice = {
  selected: [],
  mappings: [],
  mode: "merge",
  isReplaceConfirmed: false,
  shopId: "default",
  encoding: "windows-1256",
  applyShopProfile: false,
};

/** What is to be imported of a source, and how. */
export function useImportChoice() {
  const [choice, setChoice] = useState(NOTHING);
  const [file, setFile] = useState("");
  return {
    ...choice,
    change: (changes: Partial<Choice>) => setChoice({ ...choice, ...changes }),
    /** Begins with everything that can be imported. What was mapped by hand belongs to its source. */
    startFrom(preview: ImportPreview) {
      const { branches = [], tables, jobId } = preview;
      const [only, ...others] = branches;
      const codePage = tables[0]?.codePage;
      setFile(jobId);
      setChoice({
        ...choice,
        ...(jobId !== file && { mappings: [], applyShopProfile: false }),
        selected: usualSelection(preview),
        shopId: others.length > 0 ? "" : (only?.id ?? "default"),
        encoding: codePage && Object.hasOwn(ENCODINGS, codePage) ? (codePage as TextEncoding) : "windows-1256",
      });
    },
  };
}

export type ImportChoiceState = ReturnType<typeof useImportChoice>;
