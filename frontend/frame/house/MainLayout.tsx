/*
 * Every way to another page runs through here: the sidebar, the title bar, the notices and the
 * shortcuts all end in handleSafeNavigate, which stands between a click and the router. Rights and
 * existing screens together decide which entries show and which addresses open. The work area then
 * shows the open tabs, a redirect to the first page, or a note that the role has no pages.
 */
import { Lock, LogOut } from "lucide-react";
import { lazy, Suspense, useEffect, useRef, useState } from "react";
import { Navigate, useLocation, useNavigate } from "react-router";
import { UserMenu } from "../../access";
import { useAuth } from "../../core/auth";
import { DangerQuestion, EmptyState, useHasOpenWork } from "../../kit";
import { AppUpdateNotice, ClockWarning, HostGone, UpdateNotice } from "../notices";
import { DayClosePending } from "../notices/DayClosePending";
import { useCustomShortcuts, usePageShortcuts } from "../shortcuts";
import { WorkTabs } from "../workTabs/WorkTabs";
import { mayOpen, navItemsFor } from "./navigation";
import { Sidebar } from "./Sidebar";
import { fetchSaleScreen, hasScreen } from "./screens";
import { isDesigner, TitleBar } from "./TitleBar";
import { useSafeNavigate } from "./useSafeNavigate";

const FETCH_SALE_AFTER_MS = 300;

const ShopElsewhere = lazy(async () => {
  const { ShopElsewhere } = await import("../../server/elsewhere/ShopElsewhere");
  return { default: ShopElsewhere };
});

/** The house of every signed-in screen: title bar, notices, sidebar, and the open pages. */
export function MainLayout() {
  const { canAccessPage, isShared, user } = useAuth();
  const navigate = useNavigate();
  const { pathname } = useLocation();
  // Shared by useSafeNavigate and WorkTabs. As a ref it can change without rendering the layout,
  // and it is null at first.
  const openPaths = useRef<readonly string[]>(null);
  const [handleSafeNavigate, unsavedQuestion] = useSafeNavigate(openPaths);
  const [isLeaving, setLeaving] = useState(false);

  // The first entry left is also the landing page, so the order of the sidebar decides where a
  // role starts.
  const items = navItemsFor(canAccessPage).filter((item) => hasScreen(item.path));
  const firstPage = items[0]?.path;
  const canOpen = (path: string) => mayOpen(canAccessPage, path) && hasScreen(path);
  // The right is checked on the path alone, but the whole address is opened:
  // "/settings?tab=account" is checked as "/settings" and keeps its tab. An address that may not
  // be opened is ignored without a message.
  const openPage = (address: string) => {
    const [path = ""] = address.split("?");
    if (canOpen(path)) handleSafeNavigate(() => navigate(address), address);
  };
  const maySell = canOpen("/pos");
  useEffect(() => {
    // Once the first page stands: it comes first.
    const timer = maySell && setTimeout(fetchSaleScreen, FETCH_SALE_AFTER_MS);
    // Without the right to sell, timer is false, and clearTimeout gets undefined, which does
    // nothing.
    return () => clearTimeout(timer || undefined);
  }, [maySell]);
  const openSettings = (tab: string) => openPage(`/settings?tab=${tab}`);
  const openUpdates = () => openSettings("system");
  useCustomShortcuts(pathname, openPage);
  usePageShortcuts(pathname);

  // Once pages are open, an address that shows nothing closes none of them.
  const [hasPages, setHasPages] = useState(false);
  // Say "/pos" is open and the address becomes "/nowhere": hasPages keeps WorkTabs mounted, and
  // its tabs with it. Were "/nowhere" the first address, the redirect to firstPage would run
  // instead.
  const isPage = canOpen(pathname);
  // State set during render makes React render again at once, before the tabs could be swapped for
  // a redirect. The check of hasPages stops this from looping, and nothing here sets it back.
  if (isPage && !hasPages) setHasPages(true);

  return (
    // What is there for screen readers alone has no place in its list, and must not make the window longer.
    <div className="relative flex h-dvh flex-col overflow-clip">
      <TitleBar path={pathname} onOpen={openPage} />
      <HostGone />
      <AppUpdateNotice onOpen={openUpdates} />
      <ClockWarning />
      {/* The administrator of a shared shop signs in on its server PC alone. */}
      {isShared && user?.role === "admin" && (
        <Suspense>
          <ShopElsewhere />
        </Suspense>
      )}
      <DayClosePending onOpen={() => openPage("/day-close")} />
      <div className="flex min-h-0 flex-1">
        {!isDesigner(pathname) && (
          <Sidebar
            items={items}
            path={pathname}
            onOpen={(path, openWorkTab) =>
              handleSafeNavigate(() => navigate(path, { state: { openWorkTab } }), path, openWorkTab)
            }
            foot={(collapsed) => (
              <UserMenu
                collapsed={collapsed}
                onAccount={() => openSettings("account")}
                onLogout={() => setLeaving(true)}
              />
            )}
          />
        )}
        <main className="flex min-w-0 flex-1 flex-col">
          {isPage || (hasPages && firstPage) ? (
            <WorkTabs openPaths={openPaths} canOpen={canOpen} home={firstPage} />
          ) : firstPage ? (
            <Navigate to={firstPage} replace />
          ) : (
            <NoAccess />
          )}
          <UpdateNotice onOpen={openUpdates} />
        </main>
      </div>
      {isLeaving && <LogoutQuestion onCancel={() => setLeaving(false)} />}
      {unsavedQuestion}
    </div>
  );
}

function NoAccess() {
  return (
    <EmptyState
      icon={Lock}
      title="No pages assigned"
      note="Your account has no page access yet. Ask an administrator to update your role permissions."
    />
  );
}

const OPEN_WORK =
  "The sale in progress, and whatever else isn't saved, will be lost. A sale on Hold can be finished later, by others too.";

/**
 * Logout always asks. Open work only adds OPEN_WORK to the question, so somebody with nothing
 * unsaved isn't warned of a loss.
 */
function LogoutQuestion({ onCancel }: { onCancel(): void }) {
  const { logout } = useAuth();
  const hasOpenWork = useHasOpenWork();
  return (
    <DangerQuestion
      title="Logout"
      description={`Are you sure you want to logout?${hasOpenWork ? ` ${OPEN_WORK}` : ""}`}
      icon={LogOut}
      action="Logout"
      onConfirm={logout}
      onCancel={onCancel}
    />
  );
}
