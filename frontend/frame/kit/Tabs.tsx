import type { LucideIcon } from "lucide-react";
import { Tabs as Primitive } from "radix-ui";
import type { ReactNode } from "react";
import { classes } from "./classes";

export interface TabEntry<Id extends string> {
  id: Id;
  label: string;
  icon?: LucideIcon;
}

interface Props<Id extends string> {
  /** What the tabs divide, for assistive technology. */
  label: string;
  tabs: readonly TabEntry<Id>[];
  value: Id;
  onChange(id: Id): void;
  /** The tabs stand at the left, where the window has the room: for more than a handful. */
  vertical?: boolean;
  /** What the current tab shows. */
  children: ReactNode;
}

/** The parts of one screen, one shown at a time. */
export function Tabs<Id extends string>({ label, tabs, value, onChange, vertical = false, children }: Props<Id>) {
  return (
    <Primitive.Root
      value={value}
      onValueChange={(id) => onChange(id as Id)}
      activationMode="manual"
      orientation={vertical ? "vertical" : "horizontal"}
      className={classes("flex flex-col gap-2.5", vertical && "lg:flex-row lg:items-start")}
    >
      <Primitive.List
        aria-label={label}
        className={classes("flex flex-none flex-wrap gap-1", vertical && "lg:sticky lg:top-2.5 lg:w-48 lg:flex-col")}
      >
        {tabs.map(({ id, label: text, icon: Icon }) => (
          <Primitive.Trigger key={id} value={id} className="tab">
            {Icon && <Icon size={15} aria-hidden />}
            {text}
          </Primitive.Trigger>
        ))}
      </Primitive.List>
      <Primitive.Content key={value} value={value} tabIndex={-1} className="min-w-0 flex-1">
        {children}
      </Primitive.Content>
    </Primitive.Root>
  );
}
