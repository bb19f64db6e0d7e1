// @vitest-environment jsdom
import { expect, test } from "vitest";
import { openScreen } from "../../core/testing/openScreen";
import { NotificationBell } from "./NotificationBell";

// The last column is what the label adds for unread notifications. It serves twice: the test
// presses the bell by that label, and derives from it whether the panel must mention the rates.
test.each([
  ["of several PCs, whose cashier can't have them applied", "cashier", true, ", 1 unread"],
  ["of several PCs, whose administrator can", "admin", true, ""],
  ["of one PC, where they are applied by themselves", "cashier", false, ""],
] as const)("planned rates that are due ring the bell in a farm shop %s", async (_shop, role, multiCounter, unread) => {
  const order = { id: "1", effective: "2026-03-01", user: "Amina", at: "2026-02-20T09:00:00.000Z" };
  const screen = await openScreen(<NotificationBell onOpen={() => undefined} />, {
    user: { role, multiCounter },
    stored: { biz_type: "agri", pos_price_schedule: [{ ...order, prices: [], notified: [] }] },
  });
  await screen.press(`Notifications${unread}`);
  const isTold = document.body.textContent?.includes(
    "The rates planned for 1 Mar 2026 apply when an administrator signs in",
  );
  // Both directions are checked: where nothing is unread, the sentence about the planned rates
  // must be absent as well.
  expect(isTold).toBe(unread !== "");
});
