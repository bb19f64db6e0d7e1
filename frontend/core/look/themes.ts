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

const mix = (colour: string, percent: number, rest: string) => `color-mix(in srgb, ${colour} ${percent}%, ${rest})`;

function light(label: string, primary: string, ring: string, tint: string): Palette {
  const gradient = `linear-gradient(135deg, ${primary}, ${mix(primary, 72, ring)})`;
  return { label, primary, ring, tint, dark: false, background: "#ffffff", card: "#ffffff", gradient };
}

function dark(label: string, primary: string, ring: string, tint: string, givenCard: string): Palette {
  const card = liftDarkCard(givenCard);
  const gradient = `linear-gradient(135deg, ${primary}, ${mix(primary, 72, "black")})`;
  return { label, primary, ring, tint, dark: true, background: mix(card, 82, "white"), card, gradient };
}

/** "#34405b" becomes "#424d66". */
export function liftDarkCard(card: string): string {
  const lifted = [1, 3, 5].map((start) => {
    const channel = Number.parseInt(card.slice(start, start + 2), 16);
    return Math.round(channel + ((255 - channel) * DARK_LIFT_PERCENT) / 100)
      .toString(16)
      .padStart(2, "0");
  });
  return `#${lifted.join("")}`;
}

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

function styleVariables({ primary, ring, tint, card, gradient }: Palette, dark: boolean): Record<string, string> {
  const ink = dark ? "#f8fafc" : "#0d1b2e";
  const soft = mix(primary, dark ? 14 : 7, card);
  const background = dark ? mix(card, 82, "white") : mix(tint, 48, "white");
  return {
    "--primary": primary,
    "--theme-light-text": primary,
    "--sidebar-primary": primary,
    "--theme-dark-text": mix(ring, 25, "white"),
    "--theme-gradient": gradient,
    "--ring": ring,
    "--workspace-ink": dark ? "#f8fafc" : "#172033",
    "--workspace-muted": dark ? "#f1f5f9" : "#475569",
    "--surface-ink": ink,
    "--foreground": ink,
    "--card-foreground": ink,
    "--popover-foreground": ink,
    "--secondary-foreground": ink,
    "--sidebar-accent-foreground": ink,
    "--sidebar-foreground": ink,
    "--surface-muted": dark ? "#dbe4ef" : "#64748b",
    "--muted-foreground": dark ? "#e2e8f0" : "#64748b",
    "--background": background,
    "--designer-canvas": background,
    "--card": card,
    "--popover": card,
    "--input-background": card,
    "--sidebar": card,
    "--secondary": soft,
    "--muted": soft,
    "--accent": soft,
    "--sidebar-accent": soft,
    "--sidebar-border": soft,
    "--cart-workspace": dark ? mix(card, 90, ring) : mix(tint, 32, "white"),
    "--cart-header": dark ? mix(card, 80, ring) : mix(tint, 72, "white"),
    "--ruler-start": card,
    "--ruler-end": dark ? soft : "#e8eef6",
    "--ruler-ink": dark ? "#f8fafc" : "#1e3a8a",
    "--designer-grid": dark ? soft : "#cbd5e1",
    "--destructive-foreground": dark ? "#ffe4e6" : "#b91c1c",
    "--input": dark ? "#94a3b8" : "#cbd5e1",
    "--accent-foreground": dark ? ring : primary,
    "--border": dark ? "#64748b" : mix(primary, 18, card),
    "--chart-1": dark ? ring : primary,
  };
}

/** Gives the whole document the colours of a theme. The root's class "dark" is switched by whoever keeps the choice. */
export function applyThemePalette(theme: ThemeKey, dark: boolean): void {
  const root = document.documentElement;
  root.dataset.theme = theme;
  for (const [name, value] of Object.entries(styleVariables(THEMES[theme], dark))) root.style.setProperty(name, value);
}
