/*
 * Shows a new shop its first steps, as links that are struck out when done. The card needs three
 * things: it was not dismissed, the catalogue has loaded and is empty, and the store has confirmed
 * that nothing was sold. While any of these is unknown nothing is drawn, so an established shop
 * doesn't see the card flash up at start.
 */
import { ArrowRight, Circle, CircleCheck, Rocket, X } from "lucide-react";
import { useEffect, useState } from "react";
import { Link } from "react-router";
import { useProducts } from "../../catalogue";
import { useOrders } from "../../core/providers/orders";
import { hasShopName, hideQuickStart, isQuickStartHidden } from "../../core/settings";
import { salesStats } from "../../core/store/storeClient";
import { useStored } from "../../core/store/useStored";
import { Card, classes, IconButton, useCanOpen } from "../../kit";

/** The first steps of a new shop. It goes with the first product or sale, or when it is dismissed. */
export function QuickStartCard() {
  const { products, stockEntries, loading, error } = useProducts();
  // The setting is read once, when the card mounts; after that the local state decides.
  const [isHidden, setHidden] = useState(isQuickStartHidden);
  const canOpen = useCanOpen();
  const hasName = useStored(hasShopName);
  // An empty list proves nothing while the products are loading or have failed to load.
  const isEmpty = !loading && !error && products.length === 0;
  // Must run before the early return below, since hooks have to be called in the same order at
  // every render.
  const hasSales = useHasSales(isEmpty);
  if (isHidden || !isEmpty || hasSales) return null;

  // The card goes at once, without waiting for the setting to be saved. A failed save is only
  // logged.
  const dismiss = () => {
    setHidden(true);
    hideQuickStart().catch((failure) => console.error("The first steps will show again.", failure));
  };
  // Products and the first sale are never marked done here: either of them takes the whole card
  // away.
  const steps = [
    { text: "Set up shop details", path: "/settings", isDone: hasName },
    { text: "Add your products", path: "/products/add", isDone: false },
    { text: "Add stock", path: "/inventory/add-stock", isDone: stockEntries.length > 0 },
    { text: "Make your first sale", path: "/pos", isDone: false },
  ];
  return (
    <Card
      title="Quick Start — 4 steps to take off"
      icon={Rocket}
      actions={<IconButton icon={X} label="Dismiss" onClick={dismiss} />}
    >
      <ol className="grid grid-cols-4 gap-2.5">
        {steps.map(({ text, path, isDone }, place) => (
          <li key={path}>
            <Step text={`${place + 1}. ${text}`} path={path} isDone={isDone} />
          </li>
        ))}
      </ol>
      {canOpen("/data-import") && (
        <p className="mt-2.5 text-muted">
          Have data from another POS?{" "}
          <Link to="/data-import" className="btn btn-link">
            Import it here →
          </Link>
        </p>
      )}
    </Card>
  );
}

function Step({ text, path, isDone }: { text: string; path: string; isDone: boolean }) {
  const look = "btn w-full justify-start";
  // A finished step is plain text instead of a link, so the keyboard skips it as well.
  if (isDone) {
    return (
      <span className={classes(look, "pointer-events-none text-muted line-through")}>
        <CircleCheck className="text-good" aria-label="Done" />
        {text}
      </span>
    );
  }
  return (
    <Link to={path} className={look}>
      <Circle className="text-muted" aria-hidden />
      <span className="flex-1">{text}</span>
      <ArrowRight className="text-accent" aria-hidden />
    </Link>
  );
}

/** Whether the shop may have sold anything. The screens hold the last 90 days: the store is asked when those are empty. */
function useHasSales(isWanted: boolean): boolean {
  const { completedOrders, ready } = useOrders();
  // The store is asked only when its answer can matter: the catalogue is empty, the orders are
  // ready and none are on hand.
  const isAsked = isWanted && ready && completedOrders.length === 0;
  // Starts as false, which means "not known to have none", so a pending or failed question counts
  // as having sales.
  const [hasNone, setHasNone] = useState(false);
  useEffect(() => {
    if (!isAsked) return;
    // Keeps an answer that arrives after unmounting, or after the question has lapsed, from
    // setting the state.
    let isOver = false;
    salesStats().then(
      ({ count }) => isOver || setHasNone(count === 0),
      (failure) => console.error("The first steps stay hidden.", failure),
    );
    return () => {
      isOver = true;
    };
  }, [isAsked]);
  // False only when the store was asked and counted 0; in every other case the caller keeps the
  // card hidden.
  return !isAsked || !hasNone;
}
