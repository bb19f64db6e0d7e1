import { Trash2 } from "lucide-react";
import { useRef, useState } from "react";
import { howMany } from "../../core/text/format";
import { Button, ConfirmationCard, ErrorLine, TextField, useAction } from "../../kit";

const WORD = "DELETE";

interface Props {
  count: number;
  onConfirm(): Promise<void>;
  onClose(): void;
}

/** Asks for a typed word: a press alone could be a slip, and this takes goods out of sale by the thousand. */
export function BulkDeleteQuestion({ count, onConfirm, onClose }: Props) {
  const field = useRef<HTMLInputElement>(null);
  const [typed, type] = useState("");
  const { busy, error, run } = useAction("Bulk delete failed. Nothing was deleted.");
  const isConfirmed = typed.trim() === WORD;
  const confirm = async () => {
    if (isConfirmed && (await run(onConfirm))) onClose();
  };
  return (
    <ConfirmationCard
      title={`Delete ${howMany(count, "product")}?`}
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
      <form
        onSubmit={(event) => {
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
