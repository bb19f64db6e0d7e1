import type { LucideIcon } from "lucide-react";
import { DropdownMenu } from "radix-ui";
import { type ReactElement, type ReactNode, useRef, useState } from "react";
import { classes } from "../classes";
import { Kbd } from "../Kbd";

export interface MenuEntry {
  label: string;
  icon?: LucideIcon;
  shortcut?: string;
  danger?: boolean;
  disabled?: boolean;
  /** Stands apart from the entries above, behind a line. */
  apart?: boolean;
  onSelect(): void;
}

interface Props {
  entries: readonly MenuEntry[];
  /** Names the menu where its button doesn't say enough. */
  label?: string;
  /** Above the entries. */
  header?: ReactNode;
  /** Where it opens, and which edge of its button it keeps to. */
  side?: "top" | "bottom";
  align?: "start" | "end";
  /** Dims the page while the menu is open. */
  dimmed?: boolean;
  /** The button that opens the menu. */
  children: ReactElement;
}

/** The actions behind a button: `<Menu entries={…}><IconButton icon={Ellipsis} label="More actions" /></Menu>`. */
export function Menu({ entries, label, header, side = "bottom", align = "end", dimmed = false, children }: Props) {
  const [isOpen, setOpen] = useState(false);
  // An entry acts once the button has the focus back, so that a popup it opens can return it there.
  const chosen = useRef<(() => void) | null>(null);
  return (
    <DropdownMenu.Root
      modal={false}
      open={isOpen}
      onOpenChange={(open) => {
        if (open) chosen.current = null;
        setOpen(open);
      }}
    >
      {isOpen && dimmed && <div className="menu-shade" />}
      <DropdownMenu.Trigger asChild>{children}</DropdownMenu.Trigger>
      <DropdownMenu.Portal>
        <DropdownMenu.Content
          {...(label && { "aria-label": label, "aria-labelledby": undefined })}
          side={side}
          align={align}
          sideOffset={6}
          collisionPadding={8}
          className="menu"
          onCloseAutoFocus={() => queueMicrotask(() => chosen.current?.())}
        >
          {header && <DropdownMenu.Label className="px-2.5 py-2">{header}</DropdownMenu.Label>}
          {entries.map((entry) => (
            <Entry
              key={entry.label}
              {...entry}
              onSelect={() => {
                chosen.current = entry.onSelect;
              }}
            />
          ))}
        </DropdownMenu.Content>
      </DropdownMenu.Portal>
    </DropdownMenu.Root>
  );
}

function Entry({ label, icon: Icon, shortcut, danger, disabled, apart, onSelect }: MenuEntry) {
  return (
    <>
      {apart && <DropdownMenu.Separator className="my-1 border-t border-line" />}
      <DropdownMenu.Item
        disabled={disabled}
        onSelect={onSelect}
        className={classes("menu-entry", danger && "text-bad")}
      >
        {Icon && <Icon size={16} aria-hidden />}
        <span className="flex-1">{label}</span>
        {shortcut && <Kbd>{shortcut}</Kbd>}
      </DropdownMenu.Item>
    </>
  );
}
