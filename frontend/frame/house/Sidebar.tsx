/*
 * Draws the role's pages as a list between the shop's sign and a foot that the caller supplies.
 * The path on show picks the one marked entry, and the collapsed state, kept here, is passed down
 * to the entries and the foot. Clicks go up through onOpen; nothing here navigates by itself.
 */
import { PanelLeftClose, PanelLeftOpen } from "lucide-react";
import { type ReactNode, useEffect, useRef, useState } from "react";
import { pictureAddress } from "../../core/pictures/images";
import { useShopSign } from "../../core/settings";
import { classes, IconButton } from "../../kit";
import { ActivityUnreadBadge } from "./ActivityUnreadBadge";
import { activeNavPath, type NavItem } from "./navigation";
import { shopInitials } from "./shopInitials";

/** In a narrower window the pages need the room. */
const NARROW = "screen and (max-width: 1099px)";

/** Whether the sidebar shows pictures only. A window that becomes narrow makes it so; a wider one leaves it. */
function useCollapsed() {
  // Read once at mount, so a window that starts narrow starts collapsed without a first wide
  // frame.
  const [collapsed, setCollapsed] = useState(() => matchMedia(NARROW).matches);
  useEffect(() => {
    const width = matchMedia(NARROW);
    // Works one way. From 1200 to 1000 pixels the sidebar collapses; back at 1200 it stays so
    // until the button is pressed. It can also be expanded at 1000, and holds until the window
    // next turns narrow.
    const follow = () => width.matches && setCollapsed(true);
    width.addEventListener("change", follow);
    return () => width.removeEventListener("change", follow);
  }, []);
  return [collapsed, setCollapsed] as const;
}

interface Props {
  items: readonly NavItem[];
  /** The path on show. */
  path: string;
  /**
   * Ctrl with the click asks for a new tab.
   */
  onOpen(path: string, inNewTab: boolean): void;
  /** What stands at its foot. */
  foot(collapsed: boolean): ReactNode;
}

/**
 * An entry is compared with the path on show, not with the marked entry. On
 * "/inventory/adjustment" the Inventory entry is marked and still leads to "/inventory"; on
 * "/inventory" itself a click does nothing.
 */
export function Sidebar({ items, path, onOpen, foot }: Props) {
  const [collapsed, setCollapsed] = useCollapsed();
  const active = activeNavPath(path);
  const list = useRef<HTMLUListElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another page is another entry
  useEffect(() => {
    // Runs after the mark has moved in the page. "nearest" scrolls only if the entry is out of
    // view, and the list's bottom scroll padding keeps it clear of the Settings entry that sticks
    // there. With no marked entry nothing scrolls.
    list.current?.querySelector("[aria-current]")?.scrollIntoView({ block: "nearest" });
  }, [active]);
  return (
    <nav
      aria-label="Pages"
      className={classes("flex flex-none flex-col border-r border-border bg-card p-2", collapsed ? "w-18" : "w-60")}
    >
      <div className="flex items-center gap-2.5 px-2 pt-1 pb-2.5">
        {!collapsed && <ShopHead />}
        <IconButton
          icon={collapsed ? PanelLeftOpen : PanelLeftClose}
          label={collapsed ? "Expand sidebar" : "Collapse sidebar"}
          className={classes(collapsed ? "mx-auto" : "-mr-1 ml-auto")}
          onClick={() => setCollapsed(!collapsed)}
        />
      </div>
      <ul ref={list} className="flex min-h-0 flex-1 flex-col gap-px overflow-y-auto scroll-pb-10">
        {items.map((item) => (
          // In a low window all get a little lower, and then the others scroll past the settings.
          <li
            key={item.path}
            className={classes("flex min-h-7 basis-7.75", item.page === "Settings" && "sticky bottom-0 z-1 bg-card")}
          >
            <Entry
              item={item}
              isActive={item.path === active}
              collapsed={collapsed}
              onOpen={(inNewTab) => item.path !== path && onOpen(item.path, inNewTab)}
            />
          </li>
        ))}
      </ul>
      {foot(collapsed)}
    </nav>
  );
}

/**
 * A long name is cut after two lines, so its full text is kept in the title.
 */
function ShopHead() {
  const { logo, name } = useShopSign();
  return (
    <>
      {logo ? (
        <img src={pictureAddress(logo)} alt="" className="size-7.5 flex-none rounded-lg object-contain" />
      ) : (
        <span className="grid size-7.5 flex-none place-items-center rounded-lg bg-(image:--theme-gradient) text-xs font-bold text-white">
          {shopInitials(name)}
        </span>
      )}
      <span className="line-clamp-2 leading-tight font-strong wrap-anywhere" title={name}>
        {name}
      </span>
    </>
  );
}

interface EntryProps {
  item: NavItem;
  isActive: boolean;
  collapsed: boolean;
  onOpen(inNewTab: boolean): void;
}

/**
 * Collapsed, the name leaves the screen but stays as the aria-label, and the title shows it on
 * hover. The unread dot then sits over the corner of the entry rather than after the text.
 */
function Entry({ item: { page, icon: Icon }, isActive, collapsed, onOpen }: EntryProps) {
  return (
    <button
      type="button"
      aria-label={page}
      title={collapsed ? page : undefined}
      aria-current={isActive ? "page" : undefined}
      onClick={(event) => onOpen(event.ctrlKey)}
      className={classes("nav-entry", collapsed && "justify-center")}
    >
      <Icon size={16} className="flex-none" aria-hidden />
      {!collapsed && <span className="truncate">{page}</span>}
      {page === "Activity Log" && (
        <span className={classes(collapsed && "absolute top-1 right-3")}>
          <ActivityUnreadBadge />
        </span>
      )}
    </button>
  );
}
