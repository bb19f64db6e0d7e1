/*
 * Checks what openWhatsApp asks of the PC and in which order, for pictures, short texts and long
 * ones, and what it answers when it refuses. The test shop's desktop notes each call as a pair of
 * method and argument, which the tests compare.
 */
import { afterAll, expect, test } from "vitest";
import { Refusal } from "../../shared/refusal";
import { asCashier, openTestShop } from "../access/testShop";
import { createPageRenderer } from "../desktop/pagesToPaper";
import type { Asked } from "../desktop/standIn";
import { sessionMethods } from "../signIn/session";
import { whatsAppMethods } from "./whatsAppMethods";

const pages = createPageRenderer();
afterAll(() => pages.close());

const number = "923001234567";

/** A shop with a cashier at work, and what its machine was asked. */
async function openShop() {
  const { context } = await openTestShop();
  await sessionMethods.login(context, asCashier);
  const { asked } = context.desktop as typeof context.desktop & { asked: Asked[] };
  return { context, asked };
}

test("a receipt is copied as a picture, ready to be pasted into the customer's chat", async () => {
  const { context, asked } = await openShop();
  // A picture with true dimensions is needed below, so this shop draws with the page renderer of
  // this file.
  context.desktop.pages.toPng = pages.toPng;
  const html = `<body style="margin:0"><div style="height:400px">Receipt</div>`;
  expect(await whatsAppMethods.openWhatsApp(context, { number, html, widthPx: 302 })).toEqual({ ok: true });

  expect(asked.map(([method]) => method)).toEqual(["clipboard.writePicture", "opener.openLink", "clipboard.pasteInto"]);
  const picture = asked[0]?.[1] as Buffer;
  // A PNG holds its width and height as big-endian numbers at bytes 16 and 20. Both are doubled by
  // the scale: 302 becomes 604, and 400 becomes 800.
  expect([picture.readUInt32BE(16), picture.readUInt32BE(20)]).toEqual([604, 800]);
  expect(asked[1]?.[1]).toBe(`whatsapp://send?phone=${number}`);
});

test("a text travels in the address, one that is too long for it over the clipboard", async () => {
  const { context, asked } = await openShop();
  const text = "سلام & 50% = Rs. 5\nAli #1";
  await whatsAppMethods.openWhatsApp(context, { number, text });
  // Read back by a URL parser: unencoded, the & and the # would cut the text short.
  expect(new URL(String(asked[0]?.[1])).searchParams.get("text")).toBe(text);
  expect(asked).toHaveLength(1);

  // Each repetition takes 33 characters once encoded, five letters of 6 and a space of 3. That
  // makes 6,600, far over the 2,000 an address may have.
  const long = "ادھار ".repeat(200);
  await whatsAppMethods.openWhatsApp(context, { number, text: long });
  expect(asked.slice(1)).toEqual([
    ["clipboard.writeText", long],
    ["opener.openLink", `whatsapp://send?phone=${number}`],
    ["clipboard.pasteInto", "WhatsApp"],
  ]);
});

test("only a Pakistani mobile number has a chat", async () => {
  const { context, asked } = await openShop();
  // A number without the country code, one whose 92 isn't followed by 3, a right one with a tail,
  // and an option.
  for (const wrong of ["03001234567", "924235761234", `${number}&text=x`, "--help"]) {
    const answer = await whatsAppMethods.openWhatsApp(context, { number: wrong, text: "Hi" });
    expect(answer).toEqual({ ok: false, reason: "This is no Pakistani mobile number." });
  }
  expect(asked).toEqual([]);
});

test("who asks hears why nothing opened", async () => {
  const { context } = await openShop();
  context.desktop.opener.openLink = () => Promise.reject(new Refusal("This PC has no program to open it with."));
  const answer = await whatsAppMethods.openWhatsApp(context, { number, text: "Hi" });
  expect(answer).toEqual({ ok: false, reason: "WhatsApp was not found on this PC. Install it, then try again." });
  // Signed out, the caller gets a refusal as an answer too, not an exception.
  context.session.user = null;
  expect(await whatsAppMethods.openWhatsApp(context, { number, text: "Hi" })).toMatchObject({ ok: false });
});
