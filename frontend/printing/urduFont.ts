import regular from "@expo-google-fonts/noto-nastaliq-urdu/400Regular/NotoNastaliqUrdu_400Regular.ttf?inline";
import bold from "@expo-google-fonts/noto-nastaliq-urdu/700Bold/NotoNastaliqUrdu_700Bold.ttf?inline";

const ARABIC_LETTERS = "U+0600-06FF,U+0750-077F,U+08A0-08FF,U+FB50-FDFF,U+FE70-FEFF";

const fontFace = (weight: number, address: string) =>
  `@font-face { font-family: 'Receipt Urdu'; font-style: normal; font-weight: ${weight}; font-display: block; ` +
  `src: url(${address}) format('truetype'); unicode-range: ${ARABIC_LETTERS} }\n`;

/**
 * The Urdu font of printed pages, within the style text itself, so that a page prints Urdu on any PC. It takes
 * 1.4 MB: load the files that use it on first use.
 */
export const receiptUrduFontCss = fontFace(400, regular) + fontFace(700, bold);

const ARABIC_LETTER = /[\u0600-\u06ff\u0750-\u077f\u08a0-\u08ff\ufb50-\ufdff\ufe70-\ufeff]/;

/** The font for a page with this text: most receipts are English, and are printed sooner without it. */
export const urduFontCssFor = (text: string): string => (ARABIC_LETTER.test(text) ? receiptUrduFontCss : "");
