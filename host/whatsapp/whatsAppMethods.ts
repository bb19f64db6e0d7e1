import type { HostSide } from "../../shared/bridge/channel";
import type { WhatsAppMessage, WhatsAppMethods } from "../../shared/bridge/whatsAppMethods";
import { Refusal } from "../../shared/refusal";
import { requireSignedIn } from "../access/rights";
import type { HostContext } from "../context";
import { withPictures } from "../desktop/withPictures";

const PAKISTANI_MOBILE = /^923\d{9}$/;
/** Windows cuts off the rest of a longer address. */
const LONGEST_ADDRESS = 2_000;
/** Dots for each of the page's: a receipt is read on a phone that has many. */
const PICTURE_SCALE = 2;

export const whatsAppMethods: HostSide<WhatsAppMethods, HostContext> = {
  async openWhatsApp(context, message) {
    try {
      requireSignedIn(context);
      if (!PAKISTANI_MOBILE.test(message.number)) throw new Refusal("This is no Pakistani mobile number.");
      await openChat(context, message);
      return { ok: true };
    } catch (error) {
      if (!(error instanceof Refusal)) throw error;
      return { ok: false, reason: error.message };
    }
  },
};

/** Opens the chat with a number of any country, the message ready in it. */
export async function openChat(context: HostContext, message: WhatsAppMessage): Promise<void> {
  const { clipboard, pages } = context.desktop;
  const chat = `whatsapp://send?phone=${message.number}`;

  if ("text" in message) {
    const address = `${chat}&text=${encodeURIComponent(message.text)}`;
    if (address.length <= LONGEST_ADDRESS) return launch(context, address);
    await clipboard.writeText(message.text);
  } else {
    const page = withPictures(message.html, context.database.media);
    await clipboard.writePicture(await pages.toPng(page, { width: message.widthPx, scale: PICTURE_SCALE }));
  }
  await launch(context, chat);
  // Where that fails, the person pastes by hand, as the screen says.
  await clipboard.pasteInto("WhatsApp").catch((error) => context.log.error("Nothing was pasted into WhatsApp.", error));
}

async function launch({ desktop }: HostContext, address: string): Promise<void> {
  try {
    await desktop.opener.openLink(address);
  } catch (error) {
    if (!(error instanceof Refusal)) throw error;
    throw new Refusal("WhatsApp was not found on this PC. Install it, then try again.");
  }
}
