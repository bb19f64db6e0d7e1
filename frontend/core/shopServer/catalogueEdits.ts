import type { AddedProducts, CounterAnswer, CounterChannel } from "../../../shared/bridge/counterChannel";
import type { ProductCommand } from "../../../shared/events/productCommand";
import { Refusal } from "../../../shared/refusal";
import "../bridge";
import { shopImage } from "../pictures/images";
import { Unconfirmed } from "../store/performEvent";

/** An edit as it travels, with the picture itself. */
type SentEdit = Omit<ProductCommand, "image"> & { imageData: string };

/** Sends an edit of the catalogue. `Unconfirmed`: no answer came, and the same edit may be sent again. */
export async function sendProductEdit(edit: SentEdit): Promise<void> {
  await answered((channel) => channel.editCatalogue(edit));
}

/** The same for several products, one after the other until one is refused. */
export const sendNewProducts = (edits: readonly SentEdit[]): Promise<AddedProducts> =>
  answered((channel) => channel.addProducts(edits));

async function answered<Data>(send: (channel: CounterChannel) => Promise<CounterAnswer<Data>>): Promise<Data> {
  if (!window.posCounter) throw new Refusal("Shop connection is unavailable.");
  const answer = await send(window.posCounter).catch((error: unknown) => {
    console.error("The shop server did not answer.", error);
    throw new Unconfirmed();
  });
  if (answer.ok) return answer.data;
  throw answer.code ? new Refusal(answer.error, answer.code) : new Unconfirmed(answer.error);
}

export async function withPicture({ image, ...edit }: ProductCommand): Promise<SentEdit> {
  return { ...edit, imageData: await shopImage(image) };
}

/** One screen's edits of the shop's catalogue. */
export class CatalogueEdits {
  /** The edit whose answer never came. Only itself may follow, so that it is taken once. */
  #unanswered?: SentEdit;

  async send(command: ProductCommand): Promise<void> {
    if (this.#unanswered && subjectOf(this.#unanswered) !== subjectOf(command)) {
      throw new Refusal("Retry the previous product action first, or reopen Products to check its saved result.");
    }
    const edit = this.#unanswered ?? (await withPicture(command));
    this.#unanswered = edit;
    try {
      await sendProductEdit(edit);
    } catch (error) {
      if (!(error instanceof Unconfirmed)) this.#unanswered = undefined;
      throw error;
    }
    this.#unanswered = undefined;
  }
}

/** What is done to which variants. */
const subjectOf = ({ variants }: Pick<ProductCommand, "variants">) =>
  JSON.stringify(variants.map(({ record, archived }) => [record.id, archived]));
