import { type RefObject, useEffect, useEffectEvent, useImperativeHandle, useRef, useState } from "react";
import { Navigate, useLocation } from "react-router";
import { SaleDrafts } from "../../core/posDrafts";
import { movedTo } from "../house/navigation";
import { CloseQuestion } from "./CloseQuestion";
import { TabStrip } from "./TabStrip";
import { hasUnfinishedSale } from "./unfinishedSale";
import { useOpenTabs } from "./useOpenTabs";
import { type UnsavedForms, type WorkTab, WorkTabSurface } from "./WorkTabSurface";

interface Props {
  /** The paths of the open pages, for whoever navigates. */
  openPaths: RefObject<readonly string[] | null>;
  /** Whether an address shows something to this person. */
  canOpen(path: string): boolean;
  /** The first page of this person. */
  home?: string;
}

/** Where the screens are shown: up to five pages, which stay as they are while another one is on show. */
export function WorkTabs({ openPaths, canOpen, home }: Props) {
  const { pathname, search, state } = useLocation();
  const { saleDrafts, tabs, shown, show, close } = useOpenTabs(canOpen, home);
  const unsaved = useRef(new Map<string, UnsavedForms>());
  /** The tab with unfinished work whose closing waits for an answer. */
  const [asked, ask] = useState<{ tab: WorkTab; forms?: UnsavedForms }>();
  useImperativeHandle(openPaths, () => tabs.map((tab) => tab.path), [tabs]);

  const showNext = useEffectEvent((event: KeyboardEvent) => {
    const isSwitch = event.key === "Tab" && event.ctrlKey && !event.altKey && !event.metaKey;
    if (!isSwitch || tabs.length < 2 || isModalOpen()) return;
    event.preventDefault();
    event.stopPropagation();
    const place = tabs.findIndex((tab) => tab.path === shown);
    show(tabs.at((place + (event.shiftKey ? -1 : 1)) % tabs.length));
  });
  useEffect(() => {
    window.addEventListener("keydown", showNext, { capture: true });
    return () => window.removeEventListener("keydown", showNext, { capture: true });
  }, []);

  const askOrClose = (tab: WorkTab) => {
    const forms = unsaved.current.get(tab.path);
    if (hasUnfinishedSale(tab) || forms?.isDirty) ask({ tab, forms });
    else close(tab);
  };

  const moved = movedTo(pathname);
  return (
    <SaleDrafts value={saleDrafts}>
      {moved && <Navigate to={{ pathname: moved, search }} state={state} replace />}
      {tabs.length > 1 && <TabStrip tabs={tabs} shown={shown} onShow={show} onClose={askOrClose} />}
      {tabs.map((tab) => (
        <WorkTabSurface key={tab.path} tab={tab} isShown={tab.path === shown} unsaved={unsaved} />
      ))}
      {asked && (
        <CloseQuestion
          {...asked}
          onCancel={() => ask(undefined)}
          onClose={() => {
            ask(undefined);
            close(asked.tab);
          }}
        />
      )}
    </SaleDrafts>
  );
}

function isModalOpen(): boolean {
  return [...document.querySelectorAll('[aria-modal="true"]')].some((modal) => modal.getClientRects().length > 0);
}
