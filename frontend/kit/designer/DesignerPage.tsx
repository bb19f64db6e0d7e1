import { CircleCheck, CircleDashed, Eye, type LucideIcon, Pencil, Save } from "lucide-react";
import type { ComponentProps, ReactNode } from "react";
import { Button } from "../Button";
import { Card } from "../Card";
import { classes } from "../classes";
import { Page } from "../Page";

interface Props extends Pick<ComponentProps<typeof Page>, "title" | "subtitle"> {
  toolbar: ComponentProps<typeof DesignerToolbar>;
  /** The designs to choose from. */
  templates: ReactNode;
  /** Stays in view below them. */
  footer?: ReactNode;
  /** The canvas, and the settings of the design. */
  children: ReactNode;
}

/** A screen on which the shop looks at designs and makes its own of them. */
export function DesignerPage({ title, subtitle, toolbar, templates, footer, children }: Props) {
  return (
    <Page
      title={title}
      subtitle={subtitle}
      actions={
        <div className="max-w-[50vw]">
          <DesignerToolbar {...toolbar} />
        </div>
      }
    >
      <div className="designer-columns">
        <Card title="Templates" className="flex max-h-96 min-h-0 flex-col lg:max-h-none">
          <div className="-mx-3.5 min-h-0 flex-1 overflow-y-auto px-3.5">{templates}</div>
          {footer && <footer className="-mx-3.5 border-t border-line px-3.5 pt-2.5">{footer}</footer>}
        </Card>
        {children}
      </div>
    </Page>
  );
}

interface DesignState {
  /** The design is open for editing. */
  editing: boolean;
  /** It has unsaved changes. */
  dirty: boolean;
  /** It is one that the shop saved, and no ready-made one. */
  savedCopy: boolean;
}

interface ToolbarProps extends DesignState {
  /** The design on show. */
  name: string;
  /** The element whose settings are open. */
  selected?: string;
  onEdit(): void;
  onSave(): void;
}

/** The bar over a designer's canvas: which design this is, whether it can be changed, and the button for that. */
function DesignerToolbar({ name, selected, onEdit, onSave, ...state }: ToolbarProps) {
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

function statusOf({ dirty, editing, savedCopy }: DesignState): { icon: LucideIcon; text: string } {
  if (dirty) return { icon: CircleDashed, text: "Unsaved changes" };
  if (editing) return { icon: Pencil, text: "Editing saved copy" };
  return savedCopy ? { icon: CircleCheck, text: "Saved copy" } : { icon: Eye, text: "Read-only design" };
}
