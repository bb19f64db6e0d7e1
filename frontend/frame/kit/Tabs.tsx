import type { LucideIcon } from "lucide-react";
import { Tabs as Primitive } from "radix-ui";
import type { ReactNode } from "react";
import { classes } from "./classes";

export interface TabEntry<Id extends string> {
  id: Id;
  label: string;
  icon?: LucideIcon;
  /** The mark by which a key of the person's own finds it. */
  shortcutAction?: string;
}

interface Props<Id extends string> {
  /** What the tabs divide, for assistive technology. */
  label: string;
  tabs: readonly TabEntry<Id>[];
  value: Id;
  onChange(id: Id): void;
  /** The tabs stand at the left, where the window has the room: for more than a handful. */
  vertical?: boolean;
  /** A list in a tab takes the room that is left, as it does on a page by itself. */
  fill?: boolean;
  /** What the current tab shows. */
  children: ReactNode;
}

/** The parts of one screen, one shown at a time. */
export function Tabs<Id extends string>({
  label,
  tabs,
  value,
  onChange,
  vertical = false,
  fill = false,
  children,
}: Props<Id>) {
  return (
    <Primitive.Root
      value={value}
      onValueChange={(id) => onChange(id as Id)}
      activationMode="manual"
      orientation={vertical ? "vertical" : "horizontal"}
      className={classes("flex flex-col gap-2.5", vertical && "lg:flex-row lg:items-start", fill && "list-room")}
    >
      <Primitive.List
        aria-label={label}
        className={classes("flex flex-none flex-wrap gap-1", vertical && "lg:sticky lg:top-2.5 lg:w-48 lg:flex-col")}
      >
        {tabs.map(({ id, label: text, icon: Icon, shortcutAction }) => (
          <Primitive.Trigger key={id} value={id} data-shortcut-action={shortcutAction} className="tab">
            {Icon && <Icon size={15} aria-hidden />}
            {text}
          </Primitive.Trigger>
        ))}
      </Primitive.List>
      <Primitive.Content
        key={value}
        value={value}
        tabIndex={-1}
        className={classes("min-w-0 flex-1", fill && "list-room")}
      >
        {children}
      </Primitive.Content>
    </Primitive.Root>
  );
}
