import { Button } from "../Button";

interface Props {
  /** Who was deleted, and how the form knows. */
  text: string;
  busy: boolean;
  onPutBack(): void;
}

/** In the form of somebody new: the shop has this person's account already, out of its lists. */
export function PutBackNotice({ text, busy, onPutBack }: Props) {
  return (
    <div
      role="status"
      className="flex flex-wrap items-center gap-x-3 gap-y-2 rounded-lg bg-warn-soft px-3 py-2 text-warn"
    >
      <p className="min-w-48 flex-1">{`${text} The account is kept.`}</p>
      <Button size="sm" busy={busy} onClick={onPutBack}>
        Put back in the list
      </Button>
    </div>
  );
}
