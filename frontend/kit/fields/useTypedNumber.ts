import { useState } from "react";
import { plainNumber } from "./plainNumber";

export const NO_FRACTION = "Write a whole number.";

/** Nothing else is a number: `Number` reads 1e5 and 0x10, too. */
const NUMBER = /^-?\d*\.?\d*$/;
/** The hyphen that a stored number below zero begins with is no mistake of whoever sees it. */
const MINUS = "−";
const TYPED_MINUS = /^\s*[-–−]/;
/** What is pasted and begins with a word isn't taken, and what was stored so long before is no mistake either. */
const BEGINS = /^[-−.,*%/⁄]*(?:\d|$)/;

/** Why a text that was typed as a number is none, and must neither be taken nor forgotten. */
export function whyUnread(text = ""): string | undefined {
  if (NUMBER.test(text) || !BEGINS.test(text)) return undefined;
  if (text.startsWith(MINUS)) return "Write it without a minus sign.";
  if (text.includes("*")) return "Write it without *. The article scanned next has counted once.";
  if (text.includes("%")) return "Write the amount, not a percentage.";
  if (/^[\d.,]+$/.test(text) && text.includes(",")) return "Write it without a comma.";
  if (/[/⁄]\d|\d[x×]\d/.test(text)) return "Write one number, such as 0.5.";
  return "Write it as one number, in digits alone.";
}

export const isUnread = (text: string | undefined): boolean => whyUnread(text) !== undefined;

export interface NumberReading {
  /** A percentage is typed: its sign goes without saying. */
  isPercent?: boolean | undefined;
  /** Whether the owner can read a text that is no bare number. Any other one is marked as wrong. */
  isRead?: ((text: string) => boolean) | undefined;
}

interface Rules extends NumberReading {
  /** Below zero is no number here. */
  isUnsigned?: boolean;
  /** Why a number isn't taken. */
  whyRefused?(number: string): string | undefined;
}

/** So held, a text isn't read by `Number`, whoever asks it. */
const unreadable = (text: string) => (Number.isNaN(Number(text)) ? text : text.replace(/\d/, "$& "));

/** The spaces of "2 strip" stay, and one behind a digit: what follows it is no part of that number. */
function withSpaces(text: string, number: string): string {
  const typed = text.replace(/\s+/g, " ").trimStart();
  const isSame = typed.replaceAll(" ", "").toLowerCase() === number;
  return isSame && (typed.endsWith(" ") || !NUMBER.test(number)) ? typed : number;
}

/**
 * What is typed as a number stays in view as it is typed. Its owner holds a text that `Number` reads only where it is one:
 * neither 50 nor 5 may be booked for 50k and 5+1, nor 100000 for 1e5.
 */
export function useTypedNumber(value: string, onType: (text: string) => void, rules: Rules) {
  const { isPercent, isRead, isUnsigned, whyRefused } = rules;
  const [typed, setTyped] = useState<{ shown: string; held: string; why: string | undefined }>();
  const last = typed?.held === value ? typed : undefined;

  const take = (text: string) => {
    const isMinus = TYPED_MINUS.test(text);
    const plain = plainNumber(text.replace(TYPED_MINUS, ""));
    const number = (isMinus ? (isUnsigned ? MINUS : "-") : "") + (isPercent ? plain.replace(/^%|%$/g, "") : plain);
    if (!BEGINS.test(number)) return;
    const why = isRead?.(number) && !NUMBER.test(number) ? undefined : (whyUnread(number) ?? whyRefused?.(number));
    const held = why ? unreadable(number) : number;
    setTyped({ shown: withSpaces(text, number), held, why });
    onType(held);
  };

  return { shown: last?.shown ?? value, why: last ? last.why : isRead?.(value) ? undefined : whyUnread(value), take };
}
