import { APP_NAME } from "../core/look/appName";
import { APP_TAGLINE, APP_VERSION, APP_YEAR } from "../core/look/appRelease";
import { BrandLogo } from "../kit";

/** Which program this is, at the foot of every page of the setup. */
export function BottomBar() {
  return (
    <footer className="flex h-9 flex-none items-center gap-2 bg-[#0d1b2e] px-4 text-white">
      <BrandLogo size={18} />
      <span className="font-strong">{APP_NAME}</span>
      <span className="opacity-70 max-md:hidden">· {APP_TAGLINE}</span>
      <span className="ml-auto text-sm opacity-70">
        {APP_YEAR} {APP_NAME} v{APP_VERSION}
      </span>
    </footer>
  );
}
