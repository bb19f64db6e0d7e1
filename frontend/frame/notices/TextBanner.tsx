/*
 * Draws a text announcement on one line and names the classes for the ground behind it. Both look
 * up the tone in the same table, so icon and colour match. The line doesn't colour itself: the
 * caller puts the look on its own wrapper.
 */
import { Info, type LucideIcon, PartyPopper, Tag, TriangleAlert } from "lucide-react";
import type { PosBanner } from "../../../shared/bridge/updateMethods";

type TextAnnouncement = Extract<PosBanner, { kind: "text" }>;

const TONES: ReadonlyMap<string | undefined, { Icon: LucideIcon; look: string }> = new Map([
  ["offer", { Icon: Tag, look: "announcement announcement-offer" }],
  ["festival", { Icon: PartyPopper, look: "announcement announcement-festival" }],
  ["warning", { Icon: TriangleAlert, look: "announcement announcement-warning" }],
]);
const INFO = { Icon: Info, look: "announcement" };

/**
 * A missing or unknown tone gets the plain information look.
 */
const toneOf = ({ tone }: TextAnnouncement) => TONES.get(tone) ?? INFO;

/** The coloured ground of an announcement. */
export const announcementLook = (banner: TextAnnouncement): string => toneOf(banner).look;

/** An announcement on one line. */
export function TextBanner({ banner, compact = false }: { banner: TextAnnouncement; compact?: boolean }) {
  const { title, text } = banner;
  const { Icon } = toneOf(banner);
  // The title repeats the whole text, since a narrow place cuts the line off.
  return (
    <p title={title ? `${title} — ${text}` : text} className="flex min-w-0 items-center gap-2">
      <Icon size={compact ? 14 : 16} className="flex-none" aria-hidden />
      <span className="truncate">
        {title && <strong>{title} </strong>}
        {text}
      </span>
    </p>
  );
}
