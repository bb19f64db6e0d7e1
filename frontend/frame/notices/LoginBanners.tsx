import type { PosBanner } from "../../../shared/bridge/updateMethods";
import { announcementLook, TextBanner } from "./TextBanner";

/** Across the top of the sign-in page: a sentence or a wide picture. */
export function LoginTopBanner({ banner }: { banner: PosBanner | null }) {
  if (banner?.kind === "text") {
    return (
      <section aria-label="Announcement" className={`${announcementLook(banner)} flex justify-center px-4 py-2`}>
        <TextBanner banner={banner} />
      </section>
    );
  }
  if (banner?.orientation !== "horizontal") return null;
  return (
    <img
      src={banner.image}
      alt={banner.title || "Announcement"}
      className="mx-auto my-3 max-h-[min(200px,18vh)] max-w-[min(1200px,100%)] rounded-xl"
    />
  );
}

/** A tall picture: beside the sign-in form, or above it on a narrow window. */
export function LoginSideBanner({ banner, place }: { banner: PosBanner | null; place: "side" | "above" }) {
  if (banner?.kind !== "image" || banner.orientation !== "vertical") return null;
  const alt = banner.title || "Announcement";
  if (place === "above") return <img src={banner.image} alt={alt} className="max-h-40 rounded-xl lg:hidden" />;
  return (
    <aside className="relative w-[54%] flex-none max-lg:hidden">
      <div className="absolute inset-0 grid grid-rows-1 place-items-center p-6">
        <img src={banner.image} alt={alt} className="max-h-full max-w-[min(400px,100%)] rounded-2xl" />
      </div>
    </aside>
  );
}
