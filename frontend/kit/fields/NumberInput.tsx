import { type ComponentProps, useState } from "react";
import { classes } from "../classes";
import { NumberBox, UnreadNote } from "./NumberBox";
import { isUnread } from "./useTypedNumber";

interface Props extends Omit<ComponentProps<typeof NumberBox>, "value" | "onType"> {
  /** Nothing shows an empty box. */
  value: number | null | undefined;
  /** Hears what is taken of it, and the number as it was typed. */
  onValueChange(value: number, typed: number): void;
  /** What an emptied box stands for, at once: a key that saves doesn't leave the box first. */
  emptyValue?: number;
  /** Called in its place where an emptied box says something else than any number. */
  onEmpty?(): void;
  /** A text that was no number when the box went out of sight, and who keeps it. */
  unread?: string;
  onUnread?(text: string | undefined): void;
  /** What is taken of a typed number, such as the most that can be returned. */
  limit?(value: number): number;
}

/**
 * A bare number box whose owner holds a number: it shows what is typed as it is typed, and hands on at once what it
 * means. What is no number means nothing yet and stays, so that a save can stop at it (`goToUnread`). For a field with a
 * label that holds text, take `NumberField`.
 */
export function NumberInput({
  value,
  onValueChange,
  emptyValue = 0,
  onEmpty,
  unread,
  onUnread,
  limit = (number) => number,
  className,
  onFocus,
  onBlur,
  ...input
}: Props) {
  const text = textOf(value);
  const [draft, setDraft] = useState(unread ?? text);
  /** What the draft means to the owner. */
  const [told, setTold] = useState(value);
  const [followed, setFollowed] = useState(text);
  const [isEdited, setEdited] = useState(false);
  if (text !== followed) {
    setFollowed(text);
    // 1.50 stays as it is typed while the owner holds 1.5, until somebody steps on from it.
    if (!isEdited || textOf(told) !== text) {
      setDraft(text);
      setTold(value);
    }
  }

  const take = (typed: string) => {
    onUnread?.(isUnread(typed) ? typed : undefined);
    if (!isNumber(typed)) {
      setDraft(typed);
      setTold(onEmpty ? null : emptyValue);
      if (onEmpty) onEmpty();
      else onValueChange(emptyValue, emptyValue);
      return;
    }
    const taken = limit(Number(typed));
    setDraft(taken === Number(typed) || isPart(Number(typed), taken) ? typed : textOf(taken));
    setTold(taken);
    onValueChange(taken, Number(typed));
  };

  return (
    <>
      <NumberBox
        {...input}
        value={draft}
        className={classes("control text-right", className)}
        onType={take}
        onFocus={(event) => {
          setEdited(true);
          onFocus?.(event);
        }}
        onBlur={(event) => {
          setEdited(false);
          if (!isUnread(draft)) setDraft(text);
          onBlur?.(event);
        }}
      />
      <UnreadNote text={draft} />
    </>
  );
}

/** Where only whole ones are taken, a fraction stays as it is typed: behind its 0.2, 0.25 would become 5. */
const isPart = (typed: number, taken: number) =>
  !Number.isInteger(typed) && Number.isInteger(taken) && Math.abs(typed - taken) < 1;

const textOf = (value: number | null | undefined) => (value == null || Number.isNaN(value) ? "" : String(value));

const isNumber = (text: string) => text.trim() !== "" && Number.isFinite(Number(text));
