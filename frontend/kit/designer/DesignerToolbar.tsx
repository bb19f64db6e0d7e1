import { CircleCheck, CircleDashed, Eye, type LucideIcon, Pencil, Save } from "lucide-react";
import { Button } from "../Button";
import { classes } from "../classes";

interface State {
  /** The design is open for editing. */
  editing: boolean;
  /** It has unsaved changes. */
  dirty: boolean;
  /** It is one that the shop saved, and no ready-made one. */
  savedCopy: boolean;
}

interface Props extends State {
  /** The design on show. */
  name: string;
  /** The element whose settings are open. */
  selected?: string;
  onEdit(): void;
  onSave(): void;
}

/** The bar over a designer's canvas: which design this is, whether it can be changed, and the button for that. */
export function DesignerToolbar({ name, selected, onEdit, onSave, ...state }: Props) {
  const { icon: Icon, text } = statusOf(state);
  const { editing, savedCopy } = state;
  const saveLabel = savedCopy ? "Save changes" : "Save copy";
  const editLabel = savedCopy ? "Edit saved copy" : "Make editable copy";
  return (
    <div className="card flex min-w-0 items-center gap-3 px-3 py-1.5">
      <div className="min-w-0 flex-1">
        <p className="truncate font-strong" title={name}>
          {name}
        </p>
        <p className="flex items-center gap-1.5 text-sm whitespace-nowrap text-muted">
          <span role="status" className={classes("flex items-center gap-1", state.dirty && "font-semibold text-warn")}>
            <Icon size={13} aria-hidden />
            {text}
          </span>
          {selected && <span className="truncate">{`· Selected: ${selected}`}</span>}
          {editing && <span className="truncate">· Live preview; save when ready</span>}
        </p>
      </div>
      {editing ? (
        <Button variant="main" icon={Save} data-shortcut-action="form.save" onClick={onSave}>
          {saveLabel}
        </Button>
      ) : (
        <Button variant="main" icon={Pencil} onClick={onEdit}>
          {editLabel}
        </Button>
      )}
    </div>
  );
}

function statusOf({ dirty, editing, savedCopy }: State): { icon: LucideIcon; text: string } {
  if (dirty) return { icon: CircleDashed, text: "Unsaved changes" };
  if (editing) return { icon: Pencil, text: "Editing saved copy" };
  return savedCopy ? { icon: CircleCheck, text: "Saved copy" } : { icon: Eye, text: "Read-only design" };
}
