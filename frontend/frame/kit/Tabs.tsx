import type { LucideIcon } from "lucide-react";
import { Tabs as Primitive } from "radix-ui";
import type { ReactNode } from "react";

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
  /** What the current tab shows. */
  children: ReactNode;
}

/** The parts of one screen, one shown at a time. */
export function Tabs<Id extends string>({ label, tabs, value, onChange, children }: Props<Id>) {
  return (
    <Primitive.Root value={value} onValueChange={(id) => onChange(id as Id)} activationMode="manual">
      <Primitive.List aria-label={label} className="flex flex-wrap gap-1">
        {tabs.map(({ id, label: text, icon: Icon }) => (
          <Primitive.Trigger key={id} value={id} className="tab">
            {Icon && <Icon size={15} aria-hidden />}
            {text}
          </Primitive.Trigger>
        ))}
      </Primitive.List>
      <Primitive.Content value={value} tabIndex={-1} className="mt-2.5">
        {children}
      </Primitive.Content>
    </Primitive.Root>
  );
}
