/** What is put into a customer's chat: the page of one receipt, as a picture of this width, or a text. */
export type WhatsAppMessage = { number: string; html: string; widthPx: number } | { number: string; text: string };

/** The reason is a sentence for the user. */
export interface WhatsAppAnswer {
  ok: boolean;
  reason?: string;
}

export interface WhatsAppMethods {
  /** Opens the chat with the message ready in it. Sending is left to the person. */
  openWhatsApp(message: WhatsAppMessage): Promise<WhatsAppAnswer>;
}
