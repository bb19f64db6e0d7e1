import { type ComponentType, createElement, useEffect, useState } from "react";
import type { PcRole } from "../../../shared/bridge/shopPcMethods";
import type { SessionUser } from "../../../shared/records/account";
import { Refusal } from "../../../shared/refusal";
import { hasHost } from "../../core/bridge";
import { desktopMessage } from "../../core/desktopMessage";
import { flag } from "../../core/settings";
import { connectStore, preloadAll } from "../../core/store/loadStore";
import { refreshSessionData } from "../../core/store/storeClient";
import type { FirstRunProps } from "./FirstRun";

const PATIENCE_MS = 90_000;

/** The host marks its pages: one that finds no bridge there has lost the shop, and is no preview. */
const hasLostHost = "host" in document.documentElement.dataset && !hasHost();

interface Start {
  /** Stands in place of the shop until there is one. */
  FirstRun?: ComponentType<FirstRunProps>;
  /** How this PC is used; undefined until somebody has chosen. */
  pcRole: PcRole | undefined;
  /** Who is still signed in at the host. */
  user: SessionUser | null;
  /** The owner looks a restored shop through before anybody signs in. */
  Review?: ComponentType;
}

/**
 * Everything that must be known before the first screen; `isLoaded` tells when the large lists, which the sign-in doesn't
 * need, are there too. A slow start goes on after the error that it showed.
 */
export function useStartUp() {
  const [attempt, setAttempt] = useState(0);
  const [isLoaded, setLoaded] = useState(false);
  const [start, setStart] = useState<Start>();
  const [error, setError] = useState("");

  // biome-ignore lint/correctness/useExhaustiveDependencies: each attempt starts from the beginning
  useEffect(() => {
    let isCurrent = true;
    setError("");
    setStart(undefined);
    setLoaded(false);
    const patience = setTimeout(() => setError("Startup is taking too long. Please try again."), PATIENCE_MS);

    const loadShop = async (settingsAreIn: () => void) => {
      if (hasLostHost) throw new Error("The shop could not start. Close this window and open the shop again.");
      await connectStore();
      await preloadAll("full", settingsAreIn);
      if (isCurrent) setLoaded(true);
    };
    let loading = Promise.resolve();
    const settings = new Promise<void>((settingsAreIn, fail) => {
      loading = loadShop(settingsAreIn);
      loading.then(settingsAreIn, fail);
    });
    Promise.all([askRole(), askUser(), settings])
      .then(async ([pcRole, user]) => {
        const FirstRun = await loadFirstRun();
        const Review = FirstRun || pcRole === "counter" ? undefined : await loadReview();
        if (!isCurrent) return;
        setStart({ FirstRun, pcRole, user, Review });
        await loading;
        if (isCurrent) setError("");
      })
      .catch((failure) => {
        if (!isCurrent) return;
        console.error("POS startup failed", failure);
        setError(desktopMessage(failure, "Could not start the app."));
      })
      .finally(() => clearTimeout(patience));

    return () => {
      isCurrent = false;
      clearTimeout(patience);
    };
  }, [attempt]);

  return {
    start,
    isLoaded,
    error,
    retry: () => (hasLostHost ? location.reload() : setAttempt(attempt + 1)),
    /** This PC has become a counter: it starts as on every other morning. */
    restart: () => setAttempt(attempt + 1),
    /** The setup has signed the administrator in, who may read more than was loaded. */
    async finishSetup() {
      await refreshSessionData();
      const user = await askUser().catch(() => null);
      setStart((known) => known && { ...known, FirstRun: undefined, user });
    },
  };
}

/** A PC sees this once in its life, so its code is fetched only then, while the splash still stands. */
async function loadFirstRun() {
  return flag("pos_setup_complete", false) ? undefined : (await import("./FirstRun")).FirstRun;
}

async function loadReview(): Promise<ComponentType | undefined> {
  const review = await window.posDesktop?.restoreReviewStatus?.().catch((failure) => {
    console.error("The review of the restored shop could not be asked for.", failure);
    throw new Refusal("The restored shop review could not be loaded. Restart Kavro POS to retry.");
  });
  if (!review?.pending) return undefined;
  const { RestoredShopReview } = await import("../../backup/review/RestoredShopReview");
  return () => createElement(RestoredShopReview, { details: review.details ?? {}, users: review.users ?? [] });
}

/** Outside the shop's own window there is one PC, and nobody to ask. */
async function askRole(): Promise<PcRole | undefined> {
  if (!hasHost()) return "single";
  return (await window.posDesktop?.setupRole?.({ op: "get" }))?.role;
}

async function askUser(): Promise<SessionUser | null> {
  return (await window.posDesktop?.currentSession?.()) ?? null;
}
