import { digitsOnly } from "../../core/text/phones";

/** A Pakistani mobile number as WhatsApp takes it ("923001234567"); null for any other number. */
export function whatsappNumber(phone: string | null | undefined): string | null {
  const digits = digitsOnly(phone).replace(/^0092/, "92");
  const [, mobile] = /^(?:92|0)?(3\d{9})$/.exec(digits) ?? [];
  return mobile ? `92${mobile}` : null;
}
