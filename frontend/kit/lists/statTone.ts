const TONES = [
  "slate",
  "sky",
  "indigo",
  "violet",
  "emerald",
  "amber",
  "red",
  "blue",
  "teal",
  "orange",
  "pink",
  "yellow",
] as const;

export type Tone = (typeof TONES)[number];

interface ToneLook {
  card: string;
  tile: string;
  value: string;
  /** The large faint picture in the corner. */
  icon: string;
}

const lookOf = (tone: Tone): ToneLook => ({
  card: `tone tone-${tone} tone-card`,
  tile: `tone tone-${tone} tone-tile`,
  value: `tone tone-${tone} tone-value`,
  icon: `tone tone-${tone} tone-icon`,
});

/**
 * The colours of summary figures: slate for totals, emerald for good states, amber for warnings, red for bad states,
 * sky for work in progress.
 */
export const statTone = Object.fromEntries(TONES.map((tone) => [tone, lookOf(tone)])) as Record<Tone, ToneLook>;

/** The box of a summary card, for a card that is a button. */
export const statCardCls = (tone: Tone) => `card stat-card ${statTone[tone].card}`;
