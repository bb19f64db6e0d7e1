/*
 * Answers the screens' questions about new versions and announcements. The first update question
 * creates one updater, which later questions share; checking, downloading and installing pass a
 * rights check on the way to it, reading the status doesn't. Announcements run apart from it.
 */
import type { HostSide } from "../../shared/bridge/channel";
import type { UpdateMethods } from "../../shared/bridge/updateMethods";
import { requireAdministrator } from "../access/rights";
import { closeShop } from "../closeShop";
import type { HostContext } from "../context";
import { Announcements } from "./announcements";
import { installedReleases, type Releases } from "./releases";
import { Updater } from "./updater";

/** New versions and announcements. The first question of the screens begins the search for them. */
export function createUpdates(releases: () => Releases | null, announcements: Announcements, closeShop: () => void) {
  let updater: Updater | undefined;
  // The updater keeps the context of the first question; later ones reach the same updater,
  // whatever context they bring.
  const updaterOf = (context: HostContext) => {
    updater ??= new Updater(context, releases(), closeShop);
    return updater;
  };
  const permitted = (context: HostContext) => {
    // Whoever stands at the sign-in page may update: there no work can be lost.
    if (context.session.user) requireAdministrator(context);
    return updaterOf(context);
  };
  const methods: HostSide<UpdateMethods, HostContext> = {
    updateStatus: (context) => updaterOf(context).state,
    checkForUpdates: (context) => permitted(context).check(),
    downloadUpdate: (context) => permitted(context).download(),
    installUpdate: (context) => permitted(context).install(),
    getPosBanner({ push }) {
      // The answer doesn't wait for the feed: it is the banner known now, and a changed one
      // follows by push.
      void announcements.refresh((banner) => push("posDesktop.onPosBannerChanged", banner));
      return announcements.current;
    },
  };
  // If no screen has asked about updates, there is no updater and the end installs nothing.
  return { methods, installAtEnd: async () => updater?.installAtEnd() };
}

export const { methods: updateMethods, installAtEnd } = createUpdates(
  installedReleases,
  new Announcements(process.env.KAVRO_ANNOUNCEMENT_ADDRESS),
  closeShop,
);
