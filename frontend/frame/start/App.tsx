/*
 * Draws what useStartUp reports: the splash while the shop loads or after a failure, the first
 * setup, the review of a restored shop, or the shop itself behind the sign-in. The checks below
 * run in that order, so an error covers even a shop that is already on show, until the start
 * clears it.
 */
import { useEffect } from "react";
import { AuthProvider } from "../../access";
import { installDailyWindowRefresh } from "../../core/store/historyRange";
import { GlobalDirtyProvider, ignoreSecondHalves, Toaster, usePopupEscape } from "../../kit";
import { ShopRoutes } from "../house/routes";
import { watchNumberFields } from "./numberFields";
import { Splash } from "./Splash";
import { useStartUp } from "./useStartUp";

/** Loads the shop, then shows the shop, or what this PC needs before it has one. */
export function App() {
  const { start, isLoaded, error, retry, finishSetup, restart } = useStartUp();
  usePopupEscape();
  useEffect(watchNumberFields, []);
  useEffect(ignoreSecondHalves, []);
  // Waits for the large lists. A retry sets isLoaded back to false, and React then runs whatever
  // cleanup the call returned.
  useEffect(() => (isLoaded ? installDailyWindowRefresh() : undefined), [isLoaded]);

  const steps = [{ label: "Loading settings and shop data", complete: isLoaded }];
  const waiting = <Splash message="Loading settings and shop data..." steps={steps} />;
  if (error) return <Splash message={error} steps={steps} onRetry={retry} />;
  if (!start) return waiting;
  if (start.FirstRun) {
    return <start.FirstRun knownRole={start.pcRole} onComplete={finishSetup} onPaired={restart} />;
  }
  if (start.Review) return <start.Review />;
  // The start can be known before the lists are in: the sign-in stands already, and the routes get
  // the splash to show meanwhile.
  return (
    <AuthProvider initialUser={start.user}>
      <GlobalDirtyProvider>
        <ShopRoutes waiting={isLoaded ? undefined : waiting} />
        <Toaster position="top-right" richColors />
      </GlobalDirtyProvider>
    </AuthProvider>
  );
}
