import { useEffect, useState, useSyncExternalStore } from "react";
import { type Location, useLocation, useNavigate } from "react-router";
import type { SessionUser } from "../../../shared/records/account";
import { SIGNED_OUT_EVENT } from "../../core/auth";
import { DraftStore, hasSaleLines, isSaleUnfinished } from "../../core/posDrafts";
import { showToast } from "../../core/showToast";
import { useOpenWork } from "../../kit";
import { movedTo } from "../house/navigation";
import { MAX_WORK_TABS, nextWorkTabs } from "./nextWorkTabs";
import type { WorkTab } from "./WorkTabSurface";

const SALE = "/pos";

/** The page that an address shows. It is open once at most, whatever stands behind the question mark. */
export const tabPath = ({ pathname }: Pick<Location, "pathname">): string => movedTo(pathname) ?? pathname;

interface OpenTabs {
  tabs: readonly WorkTab[];
  /** The address that the tabs have followed last. */
  location: Location;
}

/** The open pages and which of them is on show. They follow the address, except to where nothing can be shown. */
export function useOpenTabs(canOpen: (path: string) => boolean, home = "/") {
  const navigate = useNavigate();
  const location = useLocation();
  // An unfinished sale is still there when its tab has shown another page in between.
  const [saleDrafts] = useState(() => new DraftStore());
  const isSelling = useSyncExternalStore(saleDrafts.subscribe, () => isSaleUnfinished(saleDrafts));
  useOpenWork("sale", isSelling);
  useEffect(() => {
    const leave = async (event: Event) => {
      if (!hasSaleLines(saleDrafts)) return;
      const { leaveSale } = await import("../../sale/held/leaveSale");
      leaveSale(saleDrafts, (event as CustomEvent<SessionUser>).detail);
    };
    window.addEventListener(SIGNED_OUT_EVENT, leave);
    return () => window.removeEventListener(SIGNED_OUT_EVENT, leave);
  }, [saleDrafts]);
  const openTab = (path: string): WorkTab => ({
    path,
    location,
    drafts: path === SALE ? saleDrafts : new DraftStore(),
  });
  const [open, setOpen] = useState<OpenTabs>(() => ({ tabs: [openTab(tabPath(location))], location }));

  // An old address moves on at once: the page that it leads to may be open already, and then stays as it is.
  const isRefused = !canOpen(location.pathname);
  const isNew = location !== open.location && !movedTo(location.pathname) && !isRefused;
  const paths = open.tabs.map((tab) => tab.path);
  const next = isNew ? nextWorkTabs(paths, tabPath(location), tabPath(open.location), opensTab(location)) : paths;
  if (isNew && next) {
    const tabs = next.map((path) => {
      const tab = open.tabs.find((other) => other.path === path) ?? openTab(path);
      return path === tabPath(location) ? { ...tab, location } : tab;
    });
    setOpen({ tabs, location });
  }

  const hasNoRoom = next === null;
  useEffect(() => {
    if (!hasNoRoom) return;
    showToast.info(`You can open up to ${MAX_WORK_TABS} tabs. Close a tab to open another.`, "work-tab-limit");
    navigate(open.location, { replace: true });
  }, [hasNoRoom, navigate, open.location]);

  const wayBack = canOpen(open.location.pathname) ? open.location : home;
  useEffect(() => {
    if (isRefused) navigate(wayBack, { replace: true });
  }, [isRefused, navigate, wayBack]);

  const shown = tabPath(open.location);
  const show = (tab: WorkTab | undefined) => {
    if (tab && tab.path !== shown) navigate(tab.location);
  };

  return {
    saleDrafts,
    tabs: open.tabs.filter(({ path }) => canOpen(path)),
    shown,
    show,
    close(tab: WorkTab) {
      const tabs = open.tabs.filter(({ path }) => path !== tab.path);
      setOpen({ ...open, tabs });
      if (tab.path === SALE) saleDrafts.clear();
      if (tab.path === shown) show(tabs.at(-1));
    },
  };
}

const opensTab = (location: Location): boolean => location.state?.openWorkTab === true;
