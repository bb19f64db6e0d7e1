import { getGodownSettings } from "../../core/settings";

/** What every slip says of the shop, and the font of its Urdu. */
interface SlipMakings {
  shop: { name: string; phone: string };
  godownName: string;
  fontCss: string;
}

/**
 * Prints a slip on the receipt printer, as long as its text. What printing needs is loaded with the first one: the font
 * is heavy, and few shops have a godown.
 */
export async function printSlip(make: (makings: SlipMakings) => string): Promise<void> {
  const [{ printPage }, { receiptShop }, { receiptUrduFontCss }, { layoutScript }] = await Promise.all([
    import("../../printing/runtime/printPage"),
    import("../../printing/runtime/receiptContext"),
    import("../../printing/urduFont"),
    import("../../printing/document/layoutScript"),
  ]);
  const slip = make({ shop: receiptShop(), godownName: getGodownSettings().name, fontCss: receiptUrduFontCss });
  const script = `<script>${layoutScript("80mm", false)}</script>`;
  await printPage(
    slip.replace("</body>", () => `${script}</body>`),
    "receipt",
  );
}
