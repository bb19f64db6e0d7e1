import type { LucideIcon } from "lucide-react";
import { DropdownMenu } from "radix-ui";
import { type ReactElement, useRef } from "react";
import { classes } from "./classes";
import { Kbd } from "./Kbd";

export interface MenuEntry {
  label: string;
  icon?: LucideIcon;
  shortcut?: string;
  danger?: boolean;
  disabled?: boolean;
  onSelect(): void;
}

interface Props {
  entries: readonly MenuEntry[];
  /** The button that opens the menu. */
  children: ReactElement;
}

/** The actions behind a button: `<Menu entries={…}><IconButton icon={Ellipsis} label="More actions" /></Menu>`. */
export function Menu({ entries, children }: Props) {
  // An entry acts once the button has the focus back, so that a popup it opens can return it there.
  const chosen = useRef<(() => void) | null>(null);
  return (
    <DropdownMenu.Root
      modal={false}
      onOpenChange={(open) => {
        if (open) chosen.current = null;
      }}
    >
      <DropdownMenu.Trigger asChild>{children}</DropdownMenu.Trigger>
      <DropdownMenu.Portal>
        <DropdownMenu.Content
          align="end"
          sideOffset={6}
          collisionPadding={8}
          className="menu"
          onCloseAutoFocus={() => queueMicrotask(() => chosen.current?.())}
        >
          {entries.map(({ label, icon: Icon, shortcut, danger, disabled, onSelect }) => (
            <DropdownMenu.Item
              key={label}
              disabled={disabled}
              onSelect={() => {
                chosen.current = onSelect;
              }}
              className={classes("menu-entry", danger && "text-bad")}
            >
              {Icon && <Icon size={16} aria-hidden />}
              <span className="flex-1">{label}</span>
              {shortcut && <Kbd>{shortcut}</Kbd>}
            </DropdownMenu.Item>
          ))}
        </DropdownMenu.Content>
      </DropdownMenu.Portal>
    </DropdownMenu.Root>
  );
}
