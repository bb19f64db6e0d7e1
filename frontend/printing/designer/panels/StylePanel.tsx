/*
 * Connects one style among the receipt options to the general style editor. The style is filled up
 * with defaults for display, and an edit writes the filled-up style back under the same option
 * name.
 */
import type { ReceiptOptions } from "../../../../shared/records/receipt";
import { ELEMENT_STYLE_DEFAULT } from "../../../core/settings";
import type { ReceiptEditor } from "../editor";
import { ElementPanel } from "./ElementPanel";

/**
 * Keeps the option names that end in "Style" and turns the rest into never, which drops out of the
 * union. A new style option is therefore accepted without a change here.
 */
type StyleName = {
  [Name in keyof ReceiptOptions]: Name extends `${string}Style` ? Name : never;
}[keyof ReceiptOptions];

/** The look of the element whose style has this name among the options. */
export function StylePanel({
  of,
  editor: { options, change, drawnShopNameSize },
}: {
  of: StyleName;
  editor: ReceiptEditor;
}) {
  const isShopName = of === "shopNameStyle";
  // The defaults come first, so a stored field wins and a missing one is filled in.
  const style = { ...ELEMENT_STYLE_DEFAULT, ...options[of] };
  return (
    <ElementPanel
      style={style}
      onChange={(fields) => change({ [of]: { ...style, ...fields } })}
      isBoldByDesign={isShopName}
      drawnFontSize={isShopName ? drawnShopNameSize : undefined}
    />
  );
}
