/*
 * Asks for a typed word before a bulk delete and runs the deletion that the parent hands in. The
 * button and the Enter key both lead to confirm, which runs onConfirm through useAction. Success
 * closes the question, while a failure leaves it open with the error below the field.
 */
import { Trash2 } from "lucide-react";
import { useRef, useState } from "react";
import { howMany } from "../../core/text/format";
import { Button, ConfirmationCard, ErrorLine, TextField, useAction } from "../../kit";

const WORD = "DELETE";

interface Props {
  /** What is deleted, by name. */
  names: readonly string[];
  onConfirm(): Promise<void>;
  onClose(): void;
}

/**
 * Of 8 names, 5 are listed and the last line says "and 3 more".
 */
const MOST_NAMED = 5;

/** Asks for a typed word: a press alone could be a slip, and this takes goods out of sale by the thousand. */
export function BulkDeleteQuestion({ names, onConfirm, onClose }: Props) {
  const field = useRef<HTMLInputElement>(null);
  const [typed, type] = useState("");
  const { busy, error, run } = useAction("Bulk delete failed. Nothing was deleted.");
  // Blanks around the word are forgiven, small letters are not: " DELETE " passes, "delete" does
  // not.
  const isConfirmed = typed.trim() === WORD;
  const confirm = async () => {
    // Checks the word again because Enter submits the form without the button, whose disabled
    // state would not stop it.
    if (isConfirmed && (await run(onConfirm))) onClose();
  };
  // A second name decides between the two forms: one product is named in the title, several are
  // counted there and listed below.
  const [first, another] = names;
  const more = names.length - MOST_NAMED;
  return (
    <ConfirmationCard
      title={first && !another ? `Delete ${first}?` : `Delete ${howMany(names.length, "product")}?`}
      description="They disappear from POS, Products and Inventory. Stock on hand is written off. Past sales keep their history. To go ahead, type DELETE."
      icon={Trash2}
      tone="danger"
      busy={busy}
      focusRef={field}
      onCancel={onClose}
      actions={
        <>
          <Button disabled={busy} onClick={onClose}>
            Cancel
          </Button>
          <Button variant="danger" busy={busy} disabled={!isConfirmed} onClick={confirm}>
            {busy ? "Deleting..." : "Delete"}
          </Button>
        </>
      }
    >
      {another && (
        <ul className="grid gap-1 rounded-lg bg-soft px-3 py-2">
          {names.slice(0, MOST_NAMED).map((name, place) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: two rows can have the same name
            <li key={place} className="wrap-anywhere">
              {name}
            </li>
          ))}
          {more > 0 && <li className="text-muted">{`and ${more} more`}</li>}
        </ul>
      )}
      <form
        onSubmit={(event) => {
          // Keeps the browser from sending the form and loading the page anew.
          event.preventDefault();
          void confirm();
        }}
      >
        <TextField
          ref={field}
          label="Type DELETE"
          hideLabel
          placeholder={WORD}
          autoComplete="off"
          spellCheck={false}
          disabled={busy}
          value={typed}
          onChange={type}
        />
      </form>
      <ErrorLine>{error}</ErrorLine>
    </ConfirmationCard>
  );
}
