import type { LabelElement, LabelElementKey, LabelPlace, LabelTemplate } from "../../../shared/records/label";

const ELEMENTS: Readonly<Record<LabelElementKey, true>> = {
  shopName: true,
  productName: true,
  barcodeText: true,
  barcodeImage: true,
  color: true,
  size: true,
  price: true,
  brand: true,
  customText: true,
};

export const ELEMENT_KEYS = Object.keys(ELEMENTS) as readonly LabelElementKey[];

/** In the older layout they can stand together at the foot of the label. */
export const BOTTOM_ROW_KEYS: readonly LabelElementKey[] = ["color", "size", "price"];

export const PLACE_ORDER: Readonly<Record<LabelPlace, number>> = { top: 0, middle: 1, bottom: 2 };

export const hiddenElement: Readonly<LabelElement> = {
  visible: false,
  hAlign: "center",
  fontSizePx: 14,
  fontWeight: "400",
  xOffsetPx: 0,
  yOffsetPx: 0,
};

/** The design with all elements, the missing ones hidden at its end. */
export function withAllElements(template: LabelTemplate): LabelTemplate {
  const missing = ELEMENT_KEYS.filter((key) => !template.elements[key]);
  const known = template.layout.filter((key) => ELEMENT_KEYS.includes(key));
  const absent = ELEMENT_KEYS.filter((key) => !known.includes(key));
  if (missing.length === 0 && absent.length === 0 && known.length === template.layout.length) return template;
  const hidden = Object.fromEntries(missing.map((key) => [key, { ...hiddenElement }]));
  return { ...template, elements: { ...template.elements, ...hidden }, layout: [...known, ...absent] };
}

const shownKeys = ({ layout, elements }: LabelTemplate) => layout.filter((key) => elements[key]?.visible);

const placeOrder = ({ elements }: LabelTemplate, key: LabelElementKey) => PLACE_ORDER[elements[key].place ?? "top"];

/** Puts the visible elements into the order of their places; the older layout gives up a foot that isn't one any more. */
export function settleArrangement(template: LabelTemplate): LabelTemplate {
  const shown = shownKeys(template);
  if (template.engine !== 2) {
    const foot = shown.findIndex((key) => BOTTOM_ROW_KEYS.includes(key));
    const isFoot = foot < 0 || shown.slice(foot).every((key) => BOTTOM_ROW_KEYS.includes(key));
    return !template.bottomRow || isFoot ? template : { ...template, bottomRow: false };
  }
  const sorted = [...shown].sort((a, b) => placeOrder(template, a) - placeOrder(template, b));
  if (sorted.every((key, index) => key === shown[index])) return template;
  let next = 0;
  // The hidden ones stay where they are.
  const layout = template.layout.map((key) => (template.elements[key]?.visible ? (sorted[next++] ?? key) : key));
  return { ...template, layout };
}

/** Gives an element the place of the one above it, or below it when it is the first. */
function adoptNeighbourPlace(template: LabelTemplate, key: LabelElementKey): LabelTemplate {
  if (template.engine !== 2) return template;
  const { layout, elements } = template;
  const position = layout.indexOf(key);
  const isShown = (other: LabelElementKey) => other !== key && elements[other]?.visible;
  const neighbour = layout.slice(0, position).findLast(isShown) ?? layout.slice(position + 1).find(isShown);
  if (!neighbour) return template;
  const { row, ...element } = elements[key];
  const place = elements[neighbour].place ?? "top";
  if (row === undefined && element.place === place) return template;
  return { ...template, elements: { ...elements, [key]: { ...element, place } } };
}

/** Changes how an element looks, and its order when it appears, goes or gets another place. */
export function changeElement(
  template: LabelTemplate,
  key: LabelElementKey,
  patch: Partial<LabelElement>,
): LabelTemplate {
  const before = template.elements[key];
  const changed = { ...template, elements: { ...template.elements, [key]: { ...before, ...patch } } };
  const appears = patch.visible === true && !before.visible && patch.place === undefined;
  const placed = appears ? adoptNeighbourPlace(changed, key) : changed;
  return "visible" in patch || "place" in patch ? settleArrangement(placed) : placed;
}

/** Moves an element to a position among the others, into the place of those that it then stands with. */
export function moveElement(template: LabelTemplate, key: LabelElementKey, index: number): LabelTemplate {
  const others = template.layout.filter((other) => other !== key);
  const moved = { ...template, layout: others.toSpliced(index, 0, key) };
  return settleArrangement(template.elements[key].visible ? adoptNeighbourPlace(moved, key) : moved);
}
