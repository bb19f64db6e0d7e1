import { memo, type RefObject, useLayoutEffect, useMemo, useRef } from "react";
import { type Location, useRoutes } from "react-router";
import { type DraftStore, TabDrafts } from "../../core/posDrafts";
import { GlobalDirtyProvider, POPUP_SURFACES, useGlobalDirty, useOpenWork, WorkTabActivity } from "../../kit";
import { screenRoutes } from "../house/screens";
import { labelFor } from "./labelFor";

export interface WorkTab {
  path: string;
  /** Where the tab was last: its screens go on seeing this address while it is hidden. */
  location: Location;
  drafts: DraftStore;
}

export type UnsavedForms = ReturnType<typeof useGlobalDirty>;

interface Props {
  tab: WorkTab;
  isShown: boolean;
  /** The unsaved forms of each tab, for whoever closes one. */
  unsaved: RefObject<Map<string, UnsavedForms>>;
}

interface BridgeProps extends Omit<Props, "tab"> {
  path: string;
  register: UnsavedForms["register"];
}

/** One open page. Hidden it stays as it is: what is typed, how far it is scrolled, where the focus was. */
export const WorkTabSurface = memo(function WorkTabSurface({ tab, isShown, unsaved }: Props) {
  const { register } = useGlobalDirty();
  const surface = useRef<HTMLDivElement>(null);
  const lastFocus = useRef<HTMLElement>(null);

  useLayoutEffect(() => {
    if (!isShown) return;
    const restoreFocus = () => lastFocus.current?.focus({ preventScroll: true });
    restoreFocus();
    // The click that switched the tab gives the focus to the tab strip after this. A popup may have opened by then.
    const frame = requestAnimationFrame(() => document.activeElement?.closest(POPUP_SURFACES) ?? restoreFocus());
    return () => cancelAnimationFrame(frame);
  }, [isShown]);

  return (
    <div
      ref={surface}
      role="tabpanel"
      aria-label={labelFor(tab.path)}
      data-work-tab={tab.path}
      hidden={!isShown}
      // The keyboard never goes behind the bar with the buttons that some pages end with.
      className="min-h-0 flex-1 scroll-pb-20 overflow-y-auto"
      onFocus={({ target }) => {
        // Popups lie outside of the page that opened them.
        if (surface.current?.contains(target)) lastFocus.current = target;
      }}
    >
      <WorkTabActivity value={isShown}>
        <TabDrafts value={tab.drafts}>
          <GlobalDirtyProvider>
            <DirtyBridge path={tab.path} isShown={isShown} unsaved={unsaved} register={register} />
            <Screen location={tab.location} />
          </GlobalDirtyProvider>
        </TabDrafts>
      </WorkTabActivity>
    </div>
  );
});

/** The screen of an address, drawn anew only when that changes, and not whenever another tab goes somewhere. */
function Screen({ location }: { location: Location }) {
  const screen = useRoutes(screenRoutes, location);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the router makes a new one at every change of address
  return useMemo(() => screen, [location]);
}

/**
 * Stands between a tab's forms and the application's: who leaves the page is asked about the shown tab only, who closes
 * a tab about that one.
 */
function DirtyBridge({ path, isShown, unsaved, register }: BridgeProps) {
  const forms = useGlobalDirty();
  const { isDirty, hasSave, saveAll } = forms;
  useOpenWork(path, isDirty);

  useLayoutEffect(() => {
    const all = unsaved.current;
    all.set(path, forms);
    return () => void all.delete(path);
  }, [unsaved, path, forms]);

  useLayoutEffect(() => {
    const form = `work-tab:${path}`;
    register(form, isShown && isDirty, hasSave ? saveAll : undefined);
    return () => register(form, false);
  }, [register, path, isShown, isDirty, hasSave, saveAll]);

  return null;
}
