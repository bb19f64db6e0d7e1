/*
 * Puts the shop's data, the shared drafts, the open work and the page rights around the main
 * layout, in that nesting. The two dialogs and the background hosts stand beside the layout,
 * within the data but outside the drafts and the page rights.
 */
import { lazy, Suspense, useCallback, useState } from "react";
import { AdminRecoveryPrompt, ChangePasswordDialog } from "../../access";
import { useAuth } from "../../core/auth";
import { DraftStore, SharedDrafts } from "../../core/posDrafts";
import { useBusinessType } from "../../core/settings";
import { OpenWorkProvider, PageAccess } from "../../kit";
import { MainLayout } from "./MainLayout";
import { mayOpen } from "./navigation";
import { ShopData } from "./ShopData";
import { hasScreen } from "./screens";

/**
 * React's lazy wants a default export, and the module is read by name, so the name is repacked.
 */
const PrinterProblemHost = lazy(async () => {
  const { PrinterProblemHost } = await import("../../printing/runtime/PrinterProblemHost");
  return { default: PrinterProblemHost };
});

const AgriRateScheduler = lazy(async () => {
  const { AgriRateScheduler } = await import("../../agri/rates/AgriRateScheduler");
  return { default: AgriRateScheduler };
});

/** All that somebody who is signed in sees, within the shop's data. */
export function BusinessLayout() {
  // Made in the state initialiser, so one store lasts as long as this layout and renders don't
  // empty it.
  const [sharedDrafts] = useState(() => new DraftStore());
  const { canAccessPage } = useAuth();
  const isAgri = useBusinessType().id === "agri";
  // A page needs both the role's right and a screen. The callback keeps its identity until the
  // rights change, which spares the readers of PageAccess needless renders.
  const canOpen = useCallback((path: string) => mayOpen(canAccessPage, path) && hasScreen(path), [canAccessPage]);
  return (
    <ShopData>
      <SharedDrafts value={sharedDrafts}>
        <OpenWorkProvider>
          <PageAccess value={canOpen}>
            <MainLayout />
          </PageAccess>
        </OpenWorkProvider>
      </SharedDrafts>
      <AdminRecoveryPrompt />
      <ChangePasswordDialog />
      <Suspense>
        <PrinterProblemHost />
        {isAgri && <AgriRateScheduler />}
      </Suspense>
    </ShopData>
  );
}
