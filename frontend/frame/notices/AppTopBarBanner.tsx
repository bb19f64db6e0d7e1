import { X } from "lucide-react";
import { useState } from "react";
import { text } from "../../core/settings";
import { setItemAsync } from "../../core/store/storeClient";
import { announcementLook, TextBanner } from "./TextBanner";
import { usePosBanner } from "./usePosBanner";

/** The present announcement in the title bar, until somebody closes it. The last one that was closed stays away. */
export function AppTopBarBanner() {
  const banner = usePosBanner();
  const [closed, setClosed] = useState<string>();
  if (banner?.kind !== "text" || !banner.showInApp || closed === banner.id) return null;
  if (text("pos_banner_dismissed") === banner.id) return null;
  return (
    <section
      aria-label="Announcement"
      className={`${announcementLook(banner)} flex h-6 max-w-[min(520px,40vw)] items-center gap-1 rounded-full pr-1 pl-2.5 text-xs max-md:hidden`}
    >
      <TextBanner banner={banner} compact />
      <button
        type="button"
        title="Close"
        aria-label="Close announcement"
        className="flex-none rounded-full p-0.5 hover:bg-white/20"
        onClick={() => {
          setClosed(banner.id);
          // Where this cannot be stored, the announcement comes back with the next sign-in.
          setItemAsync("pos_banner_dismissed", banner.id).catch(() => undefined);
        }}
      >
        <X size={12} aria-hidden />
      </button>
    </section>
  );
}
