import { act, useSyncExternalStore } from "react";
import { expect, onTestFinished, vi } from "vitest";
import type { HeldOrder } from "../../../shared/records/heldOrder";
import { DraftStore, TabDrafts } from "../../core/posDrafts";
import { showToast } from "../../core/showToast";
import { openScreen } from "../../core/testing/openScreen";
import type { StoredForTest } from "../../core/testing/realShop";
import { saleIn } from "../draft/saleDraft";
import { POSSales } from "../screen/POSSales";
import { isSaleSaving } from "../screen/saveAlone";
import { openShakyShop } from "./shakyShop";

const EVERYTHING = {
  ...{ canEditCart: true, canDeleteCartItem: true, canClearCart: true, canCompleteSale: true, canHoldOrder: true },
  ...{ canApplyOrderDiscount: true, canToggleTax: true, canCreditSale: true, canReceivePayment: true },
  canSplitPayment: true,
};
/** The screens look again so often where something is open. */
const LOOK_AGAIN_MS = 3_000;

export const rest = (ms: number) => act(() => new Promise<void>((done) => setTimeout(done, ms)));

/** Time doesn't go back from one test to the next: the till would be locked. */
let skipped = 0;

/** The program's window. Closed, it takes with it what was only on the screen. */
class TillWindow {
  drafts = new DraftStore();
  opened = 0;
  readonly #listeners = new Set<() => void>();

  readonly subscribe = (changed: () => void) => {
    this.#listeners.add(changed);
    return () => this.#listeners.delete(changed);
  };

  open(drafts = new DraftStore()) {
    this.drafts = drafts;
    this.opened += 1;
    for (const listener of this.#listeners) listener();
  }
}

function OpenedWindow({ till }: { till: TillWindow }) {
  const opened = useSyncExternalStore(till.subscribe, () => till.opened);
  return (
    <TabDrafts key={opened} value={till.drafts}>
      <POSSales />
    </TabDrafts>
  );
}

/** A counter's sale screen, with the customers' accounts at a shop server behind a line that can fail in any way. */
export async function openTill(stored: StoredForTest) {
  vi.useFakeTimers({ toFake: ["setInterval", "clearInterval"] });
  onTestFinished(() => {
    vi.useRealTimers();
    vi.restoreAllMocks();
    vi.stubGlobal("posCounter", undefined);
  });
  const till = new TillWindow();
  const screen = await openScreen(<OpenedWindow till={till} />, {
    stored,
    user: { multiCounter: true, counterId: "1" },
    posPermissions: EVERYTHING,
  });
  const { shop, notices } = screen;
  vi.spyOn(showToast, "question").mockImplementation((message) => void notices.push(message));
  const server = openShakyShop(shop);
  vi.stubGlobal("posCounter", { customer: server.customer });
  // The first one was there before its server.
  await act(async () => till.open());

  const clock = performance.now.bind(performance);
  vi.spyOn(performance, "now").mockImplementation(() => clock() + skipped);
  const held = () => (shop.value("pos_held_orders") ?? []) as HeldOrder[];

  return {
    ...screen,
    server,
    held,
    drafts: () => till.drafts,
    sale: () => saleIn(till.drafts),
    /** As a hand in a hurry: what isn't there isn't pressed. */
    async tryTo(name: string, selector = "button") {
      const found = [...document.querySelectorAll<HTMLButtonElement>(selector)].findLast(
        (each) => each.getAttribute("aria-label") === name || each.textContent?.trim().startsWith(name),
      );
      if (found && !found.disabled) await act(async () => found.click());
    },
    /** Lets time go by for whatever asks how late it is. */
    skip(ms: number): void {
      skipped += ms;
    },
    async comeToRest() {
      vi.advanceTimersByTime(LOOK_AGAIN_MS);
      await rest(10);
      await screen.until(() => {
        expect([isSaleSaving(), screen.texts("button").includes("Please wait…")]).toEqual([false, false]);
      });
      await rest(20);
    },
    /** Looks at another page in between. */
    leaveScreen: () => act(async () => till.open(till.drafts)),
    async startAgain() {
      await act(async () => till.open());
      server.restart();
      shop.changeOutside({ pos_held_orders: held().map((order) => ({ ...order, lastIn: "the closed window" })) });
      await act(async () => till.open());
    },
  };
}

export type Till = Awaited<ReturnType<typeof openTill>>;
