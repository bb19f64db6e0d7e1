// @vitest-environment jsdom
import { act } from "react";
import { expect, test, vi } from "vitest";
import { showToast } from "../../core/showToast";
import { openRealShop } from "../../core/testing/realShop";
import { renderHook } from "../../core/testing/renderHook";
import { useWhatsAppReports } from "./useWhatsAppReports";
import { withNumber, withPerson } from "./whatsAppForm";

/**
 * Shared by both tests and never cleared, which is why they look at the last call alone.
 */
const errors = vi.spyOn(showToast, "error").mockImplementation(() => undefined);
/**
 * Gives undefined while nothing is stored.
 */
const numbersOf = (shop: Awaited<ReturnType<typeof openRealShop>>) =>
  (shop.value("whatsapp_reports") as { recipients: { number: string }[] } | null)?.recipients.map(
    ({ number }) => number,
  );

test("the owner is offered the shop's phone, and a wrong number is not stored", async () => {
  const shop = await openRealShop({ biz_phone: "+923001234567" });
  const panel = await renderHook(useWhatsAppReports);
  // Waits for the work inside act, so that state set after an await is rendered before the next
  // expectation.
  const press = (work: () => unknown) => act(async () => void (await work()));
  expect(panel.current).toMatchObject({ isUnsaved: false, form: { settings: { enabled: false } } });
  // The offered phone is a valid number, which turns the owner on, although the reports as a whole
  // are still off.
  expect(panel.current.form.settings.recipients[0]?.enabled).toBe(true);

  await press(() => panel.current.add());
  await press(() => panel.current.change((form) => withNumber(form, 1, "12345")));
  await press(() => panel.current.save());
  // Place 1 is the added person; the name is empty, so the message counts from one and says person
  // 2.
  expect(errors.mock.lastCall?.[0]).toMatch(/^Enter a valid WhatsApp number for person 2:/);
  // After a refusal the person stays open and the store is untouched.
  expect([panel.current.opened, shop.value("whatsapp_reports")]).toEqual([1, null]);

  await press(() => panel.current.change((form) => withNumber(form, 1, "+447911123456")));
  await press(() => panel.current.save());
  // Stored without the plus that was typed.
  expect(numbersOf(shop)).toEqual(["923001234567", "447911123456"]);
  expect(panel.current).toMatchObject({ opened: null, isUnsaved: false });

  // What is stored elsewhere takes the place of what is typed here.
  await press(() => panel.current.remove(1));
  // The removal above was never saved. The outside change alters the stored text, which makes the
  // hook start its form again.
  await press(() => shop.changeOutside({ whatsapp_reports: { recipients: [] } }));
  // An empty list still yields one person with a blank number, and the shop's phone is not offered
  // because something is stored now.
  expect(panel.current).toMatchObject({ isUnsaved: false, form: { numbers: [""] } });
});

test("reports that nobody would get can't be turned on", async () => {
  // Reports are on, but the one person has no number, so there is nobody to reach.
  await openRealShop({ whatsapp_reports: { enabled: true, recipients: [{}] } });
  const panel = await renderHook(useWhatsAppReports);
  const save = () => act(async () => void (await panel.current.save()));
  await save();
  expect(errors).toHaveBeenLastCalledWith(
    "Add a WhatsApp number (Access → WhatsApp number), or turn WhatsApp reports OFF.",
  );
  // The order matters: withNumber turns the person on for a valid number, so withPerson has to
  // turn them off afterwards.
  await act(async () =>
    panel.current.change((form) => withPerson(withNumber(form, 0, "03001234567"), 0, { enabled: false })),
  );
  await save();
  expect(errors).toHaveBeenLastCalledWith(
    "Owner has a number but is OFF. Turn Owner ON in the list, or turn WhatsApp reports OFF.",
  );
});
