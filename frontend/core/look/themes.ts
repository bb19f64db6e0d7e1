import { darkEnoughFor, mix } from "./colours";

/** How far dark cards are lifted towards white, so that they stand out from a dimmed screen. */
const DARK_LIFT_PERCENT = 7;

export interface Palette {
  label: string;
  primary: string;
  ring: string;
  tint: string;
  dark: boolean;
  background: string;
  card: string;
  gradient: string;
}

const WHITE = "#ffffff";
const DARK_INK = "#f8fafc";
const DARK_PAGE_MUTED = "#f1f5f9";
const DARK_MUTED = "#dbe4ef";
/** The least light of the texts that the kit colours by what they mean, "--bad". */
const DARK_BAD = "#ffc6c6";

/** Buttons and the current entry of the sidebar have white texts on it. */
function gradientOf(primary: string, end: string): string {
  return `linear-gradient(135deg, ${darkEnoughFor(primary, WHITE)}, ${darkEnoughFor(end, WHITE)})`;
}

function light(label: string, primary: string, ring: string, tint: string): Palette {
  const gradient = gradientOf(primary, mix(primary, 72, ring));
  return { label, primary, ring, tint, dark: false, background: WHITE, card: WHITE, gradient };
}

function dark(label: string, primary: string, ring: string, tint: string, givenCard: string): Palette {
  const card = liftDarkCard(givenCard);
  const background = darkEnoughFor(mix(card, 82), DARK_PAGE_MUTED, DARK_BAD, accentOnDark(ring));
  const gradient = gradientOf(primary, mix(primary, 72, "#000000"));
  return { label, primary, ring, tint, dark: true, background, card, gradient };
}

const accentOnDark = (ring: string) => mix(ring, 25);

/** "#34405b" becomes "#424d66". */
export const liftDarkCard = (card: string): string => mix(card, 100 - DARK_LIFT_PERCENT);

/** The colour themes in the order in which people choose from them; the key is what the PC stores. */
export const THEMES = {
  blue: light("Ocean Blue", "#2563eb", "#93c5fd", "#dbeafe"),
  emerald: light("Emerald Green", "#047857", "#34d399", "#d1fae5"),
  violet: light("Royal Purple", "#7c3aed", "#a78bfa", "#ede9fe"),
  orange: light("Sunset Orange", "#c2410c", "#fb923c", "#ffedd5"),
  crimson: light("Crimson Red", "#b91c1c", "#f87171", "#fee2e2"),
  teal: light("Teal Cyan", "#0891b2", "#22d3ee", "#cffafe"),
  amber: light("Amber Gold", "#a16207", "#facc15", "#fef9c3"),
  rose: light("Rose Pink", "#db2777", "#f472b6", "#fce7f3"),
  mocha: light("Mocha Brown", "#795548", "#bcaaa4", "#efebe9"),
  sapphire: light("Sapphire Sky", "#0284c7", "#38bdf8", "#e0f2fe"),
  mint: light("Fresh Mint", "#4d7c0f", "#a3e635", "#ecfccb"),
  coral: light("Coral Peach", "#d96772", "#fda4af", "#fff1f2"),
  indigo: dark("Indigo Dark", "#6366f1", "#818cf8", "#1e1b4b", "#34405b"),
  deepforest: dark("Forest Dark", "#15803d", "#4ade80", "#052e16", "#304f3e"),
  slateblue: dark("Slate Dark", "#475569", "#94a3b8", "#0f172a", "#3d4c62"),
  plum: dark("Plum Velvet", "#c026d3", "#f0abfc", "#4a044e", "#5b405f"),
  midnight: dark("Midnight Ocean", "#0e7490", "#67e8f9", "#083344", "#325561"),
  graphite: dark("Graphite Gold", "#a16207", "#facc15", "#292524", "#4b4a47"),
} satisfies Record<string, Palette>;

export type ThemeKey = keyof typeof THEMES;

export const TEXT_SIZES = {
  small: { label: "Small", scale: "90%" },
  default: { label: "Medium", scale: "100%" },
  large: { label: "Large", scale: "110%" },
};

export type TextSizeKey = keyof typeof TEXT_SIZES;

/** The theme to show for whatever this PC has stored, names of older versions included. */
export function resolveTheme(stored: string | null | undefined): ThemeKey {
  if (stored === "black") return "indigo";
  return stored && Object.hasOwn(THEMES, stored) ? (stored as ThemeKey) : "blue";
}

/** The text size to show for whatever this PC has stored, names of older versions included. */
export function resolveTextSize(stored: string | null | undefined): TextSizeKey {
  if (stored === "xlarge") return "large";
  return stored && Object.hasOwn(TEXT_SIZES, stored) ? (stored as TextSizeKey) : "default";
}

/** What a light theme derives from its palette: its texts are as dark as its tinted grounds ask for. */
function lightShades({ primary, tint, card }: Palette) {
  const soft = mix(primary, 7, card);
  const background = mix(tint, 48);
  const head = mix(tint, 72);
  const grounds = [soft, background, head, mix(primary, 10, card)];
  const muted = darkEnoughFor("#64748b", ...grounds);
  const accent = darkEnoughFor(primary, ...grounds);
  return {
    ink: "#0d1b2e",
    pageInk: "#172033",
    pageMuted: "#475569",
    muted,
    mutedInk: muted,
    accent,
    soft,
    background,
    head,
    workspace: mix(tint, 32),
    border: mix(primary, 18, card),
    input: "#cbd5e1",
    rulerEnd: "#e8eef6",
    rulerInk: "#1e3a8a",
    grid: "#cbd5e1",
    destructive: "#b91c1c",
    chart: primary,
  };
}

/** What a dark theme derives from its palette: its grounds are as dark as its texts ask for. */
function darkShades({ primary, ring, card, background }: Palette): ReturnType<typeof lightShades> {
  const soft = mix(primary, 14, card);
  const tinted = (percent: number) => darkEnoughFor(mix(card, percent, ring), DARK_MUTED, accentOnDark(ring));
  return {
    ink: DARK_INK,
    pageInk: DARK_INK,
    pageMuted: DARK_PAGE_MUTED,
    muted: DARK_MUTED,
    mutedInk: "#e2e8f0",
    accent: accentOnDark(ring),
    soft,
    background,
    head: tinted(80),
    workspace: tinted(90),
    border: "#64748b",
    input: "#94a3b8",
    rulerEnd: soft,
    rulerInk: DARK_INK,
    grid: soft,
    destructive: "#ffe4e6",
    chart: ring,
  };
}

function styleVariables(palette: Palette, dark: boolean): Record<string, string> {
  const { primary, ring, card, gradient } = palette;
  const shades = dark ? darkShades(palette) : lightShades(palette);
  return {
    "--primary": primary,
    "--theme-light-text": dark ? primary : shades.accent,
    "--sidebar-primary": primary,
    "--theme-dark-text": accentOnDark(ring),
    "--theme-gradient": gradient,
    "--ring": ring,
    "--workspace-ink": shades.pageInk,
    "--workspace-muted": shades.pageMuted,
    "--surface-ink": shades.ink,
    "--foreground": shades.ink,
    "--card-foreground": shades.ink,
    "--popover-foreground": shades.ink,
    "--secondary-foreground": shades.ink,
    "--sidebar-accent-foreground": shades.ink,
    "--sidebar-foreground": shades.ink,
    "--surface-muted": shades.muted,
    "--muted-foreground": shades.mutedInk,
    "--background": shades.background,
    "--designer-canvas": shades.background,
    "--card": card,
    "--popover": card,
    "--input-background": card,
    "--sidebar": card,
    "--secondary": shades.soft,
    "--muted": shades.soft,
    "--accent": shades.soft,
    "--sidebar-accent": shades.soft,
    "--sidebar-border": shades.soft,
    "--cart-workspace": shades.workspace,
    "--cart-header": shades.head,
    "--ruler-start": card,
    "--ruler-end": shades.rulerEnd,
    "--ruler-ink": shades.rulerInk,
    "--designer-grid": shades.grid,
    "--destructive-foreground": shades.destructive,
    "--input": shades.input,
    "--accent-foreground": shades.accent,
    "--border": shades.border,
    "--chart-1": shades.chart,
  };
}

/** Gives the whole document the colours of a theme. The root's class "dark" is switched by whoever keeps the choice. */
export function applyThemePalette(theme: ThemeKey, dark: boolean): void {
  const root = document.documentElement;
  root.dataset.theme = theme;
  for (const [name, value] of Object.entries(styleVariables(THEMES[theme], dark))) root.style.setProperty(name, value);
}
