/*
 * A row of edit, copy and delete buttons for one saved design; it keeps no state and passes each
 * click to the caller.
 */
import { Copy, Pencil, Trash2 } from "lucide-react";
import { Button } from "../Button";

interface Props {
  /** The saved design's name. */
  name: string;
  onEdit(): void;
  onCopy(): void;
  /**
   * Called right at the click: nothing is asked here, so a confirmation has to come from the
   * caller.
   */
  onDelete(): void;
}

/** What can be done with a design that the shop saved. */
export function SavedDesignActions({ name, onEdit, onCopy, onDelete }: Props) {
  // Each spoken label carries the design's name, so that the same three buttons can be told apart
  // in a list of designs.
  return (
    <fieldset
      aria-label={`Actions for ${name}`}
      className="flex min-w-0 justify-between [&>.btn]:gap-1 [&>.btn]:px-1.5 [&>.btn]:text-sm"
    >
      <Button size="sm" variant="quiet" icon={Pencil} aria-label={`Edit ${name}`} onClick={onEdit}>
        Edit
      </Button>
      <Button size="sm" variant="quiet" icon={Copy} aria-label={`Copy ${name}`} onClick={onCopy}>
        Copy
      </Button>
      <Button
        size="sm"
        variant="quiet"
        icon={Trash2}
        aria-label={`Delete ${name}`}
        className="text-bad!"
        onClick={onDelete}
      >
        Delete
      </Button>
    </fieldset>
  );
}
