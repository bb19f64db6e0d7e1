import type { LucideIcon } from "lucide-react";
import { Tabs as Primitive } from "radix-ui";
import { type FocusEvent, type ReactNode, useLayoutEffect, useRef } from "react";
import { classes } from "./classes";

export interface TabEntry<Id extends string> {
  id: Id;
  label: string;
  icon?: LucideIcon;
  /** The mark by which a key of the person's own finds it. */
  shortcutAction?: string;
  /** Marks it with a dot. */
  isUnsaved?: boolean;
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
  const reached = useRef<HTMLElement>(null);
  const isPressed = useRef(false);
  // The keys go on from there, though what the tab shows may have asked for the focus as well.
  // biome-ignore lint/correctness/useExhaustiveDependencies: once the tab shows
  useLayoutEffect(() => {
    if (reached.current?.getAttribute("aria-selected") === "true") reached.current.focus();
    reached.current = null;
  }, [value]);

  return (
    <Primitive.Root
      value={value}
      activationMode="manual"
      orientation={vertical ? "vertical" : "horizontal"}
      className={classes("flex flex-col gap-2.5", vertical && "lg:flex-row lg:items-start", fill && "list-room")}
    >
      <Primitive.List aria-label={label} className={classes("tabs", vertical && "tabs-beside")}>
        {tabs.map(({ id, label: text, icon: Icon, shortcutAction, isUnsaved }) => (
          <Primitive.Trigger
            key={id}
            value={id}
            // Once the press is over: a question that opens here keeps the focus, and isn't answered by the same press.
            onClick={() => id !== value && onChange(id)}
            onMouseDown={(event) => {
              // The browser moves what it focuses away from the window's edge: the click would miss it.
              event.preventDefault();
              isPressed.current = true;
              // After a key or a field, it would draw the ring that shows the keyboard's place.
              event.currentTarget.focus({ preventScroll: true, focusVisible: false });
              isPressed.current = false;
            }}
            onFocus={(event) => {
              if (id === value || isPressed.current || !isMovedByKey(event)) return;
              reached.current = event.currentTarget;
              onChange(id);
            }}
            data-shortcut-action={shortcutAction}
            className="tab"
          >
            {Icon && <Icon size={15} aria-hidden />}
            {text}
            {isUnsaved && <span title="Unsaved changes" className="size-1.5 rounded-full bg-warn" />}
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

/** Whether an arrow key has led here from another tab. */
function isMovedByKey({ currentTarget, relatedTarget }: FocusEvent): boolean {
  return currentTarget.matches(":focus-visible") && !!currentTarget.parentElement?.contains(relatedTarget as Node);
}
