/** Arithmetic with colours that are written like "#2563eb". */

/** The least contrast at which everybody can read a text on its ground. */
const READABLE = 4.5;

const WHITE = "#ffffff";
const BLACK = "#000000";

function channelsOf(colour: string): number[] {
  return [1, 3, 5].map((start) => Number.parseInt(colour.slice(start, start + 2), 16));
}

/** `percent` of one colour, and the rest of another. */
export function mix(colour: string, percent: number, rest = WHITE): string {
  const others = channelsOf(rest);
  const mixed = channelsOf(colour).map((channel, index) => {
    const value = (channel * percent + (others[index] ?? 0) * (100 - percent)) / 100;
    return Math.round(value).toString(16).padStart(2, "0");
  });
  return `#${mixed.join("")}`;
}

function luminance(colour: string): number {
  const [red = 0, green = 0, blue = 0] = channelsOf(colour).map((channel) => {
    const share = channel / 255;
    return share <= 0.04045 ? share / 12.92 : ((share + 0.055) / 1.055) ** 2.4;
  });
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue;
}

/** From 1 for the same colour to 21 for black on white. */
export function contrast(one: string, other: string): number {
  const [dark = 0, light = 0] = [luminance(one), luminance(other)].sort((a, b) => a - b);
  return (light + 0.05) / (dark + 0.05);
}

/** A colour as it is, or as much darker as it must be for texts and grounds that are lighter than it. */
export function darkEnoughFor(colour: string, ...lighter: readonly string[]): string {
  const isDarkEnough = (percent: number) => {
    const darkened = mix(colour, percent, BLACK);
    return lighter.every((other) => contrast(darkened, other) >= READABLE);
  };
  let most = 0;
  let tooMuch = 101;
  while (tooMuch - most > 1) {
    const percent = Math.floor((most + tooMuch) / 2);
    if (isDarkEnough(percent)) most = percent;
    else tooMuch = percent;
  }
  return mix(colour, most, BLACK);
}
