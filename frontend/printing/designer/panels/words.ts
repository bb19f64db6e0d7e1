/*
 * Turns plain option values into choices with a readable text for the designer's controls. The
 * alignments are built from SIDES, so pictures and words offer the same values in the same order.
 */
import { AlignCenter, AlignLeft, AlignRight } from "lucide-react";
import type { Alignment, ElementVariant, TextSize } from "../../../../shared/records/receipt";

const capital = (word: string) => word.charAt(0).toUpperCase() + word.slice(1);

/**
 * Keeps the literal type of the words, so a choice can be passed on without a cast. "small"
 * becomes { value: "small", text: "Small" }.
 */
const choicesOf = <Word extends string>(words: readonly Word[]) =>
  words.map((value) => ({ value, text: capital(value) }));

export const SIZES = choicesOf<TextSize>(["small", "normal", "large"]);
export const LOGO_SIZES = choicesOf(["small", "medium", "large"]);
export const VARIANTS = choicesOf<ElementVariant>(["plain", "chip", "band", "box"]);
export const SIDES = choicesOf<Alignment>(["left", "center", "right"]);

/**
 * Needs an entry for each value in SIDES, since alignments looks its pictures up here.
 */
const ICONS = { left: AlignLeft, center: AlignCenter, right: AlignRight };

/** Alignments as pictures. `of` names what is aligned, where several stand below each other. */
export const alignments = (of?: string) =>
  SIDES.map(({ value, text }) => ({
    value,
    text: `Align ${text}`,
    name: of && `${of}: ${value}`,
    icon: ICONS[value],
  }));
