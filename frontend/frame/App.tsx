/*
 * Lets one screen through at a time, in a fixed order: a start-up error, the wait for the start
 * state, the role and setup of this PC, and last the shop. useStartUp holds the state that decides
 * and hands out the callbacks by which the screens move it on.
 */
import { lazy, Suspense, useEffect } from "react";
import { AuthProvider } from "../access";
import { hasHost } from "../core/bridge";
import { installDailyWindowRefresh } from "../core/historyRange";
import { GlobalDirtyProvider, Toaster, usePopupEscape } from "./kit";
import { watchNumberFields } from "./numberFields";
import { ShopRoutes } from "./routes";
import { Splash } from "./Splash";
import { useStartUp } from "./useStartUp";

// A PC sees these once in its life.
const PcRoleChooser = lazy(async () => ({ default: (await import("../server/PcRoleChooser")).PcRoleChooser }));
const SetupWizard = lazy(async () => ({ default: (await import("../setup/SetupWizard")).SetupWizard }));

/** Loads the shop, then shows what this PC needs first: its role, its setup, or the shop itself. */
export function App() {
  const { start, isLoaded, error, retry, choosePcRole, finishSetup } = useStartUp();
  usePopupEscape();
  useEffect(watchNumberFields, []);
  // Runs again when isLoaded turns true, so the refresh starts only with data in place; what it
  // returns is the cleanup.
  useEffect(() => (isLoaded ? installDailyWindowRefresh() : undefined), [isLoaded]);

  const steps = [{ label: "Loading settings and shop data", complete: isLoaded }];
  // Comes before the check of start, so that a failed load offers a retry instead of waiting
  // forever.
  if (error) return <Splash message={error} steps={steps} onRetry={retry} />;
  if (!start) return <Splash message="Loading settings and shop data..." steps={steps} />;
  // Without a pcRole the chooser shows, with one the wizard. Only with a host can the wizard hand
  // back undefined as the role.
  if (!start.isSetUp) {
    return (
      <Suspense fallback={<Splash />}>
        {start.pcRole ? (
          <SetupWizard onComplete={finishSetup} onChangeRole={hasHost() ? () => choosePcRole(undefined) : undefined} />
        ) : (
          <PcRoleChooser onChosen={choosePcRole} />
        )}
      </Suspense>
    );
  }
  return (
    <AuthProvider initialUser={start.user}>
      <GlobalDirtyProvider>
        <ShopRoutes />
        <Toaster position="top-right" richColors />
      </GlobalDirtyProvider>
    </AuthProvider>
  );
}
