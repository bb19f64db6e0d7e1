import { UnreadNote } from "../../kit";
import { type UnreadNumber, useSaleDraft } from "../draft/saleDraft";

/**
 * What stands in a box of a line and is no number, and how to keep or forget it. It belongs to the sale and not to the
 * box, for the sale must stop at it while its line is out of sight, too.
 */
export function useUnread(cartId: string, box: UnreadNumber["box"]) {
  const [all, setAll] = useSaleDraft("unread");
  const isHere = (each: UnreadNumber) => each.cartId === cartId && each.box === box;
  const keep = (text: string | undefined) => {
    if (text === undefined && !all.some(isHere)) return;
    setAll((known) => [
      ...known.filter((each) => !isHere(each)),
      ...(text === undefined ? [] : [{ cartId, box, text }]),
    ]);
  };
  return [all.find(isHere)?.text, keep] as const;
}

export function UnreadQuantityNote({ cartId }: Pick<UnreadNumber, "cartId">) {
  const [text] = useUnread(cartId, "quantity");
  return <UnreadNote text={text} />;
}
