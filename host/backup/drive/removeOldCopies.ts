import { backupKeepCount } from "../../../shared/backup/backupCalendar";
import { inFolder, isAnothers, says } from "./copiesFolder";
import type { GoogleDrive } from "./googleDrive";

interface Kept {
  keepCount: string | null;
  installation: string;
  /** Of the one that was just made. */
  lostPhotos?: number;
}

/**
 * Removes the oldest copies of this PC with their photos. The one that was just made always counts as the newest. While
 * photos are lost, the last that still has them all stays.
 */
export async function removeOldCopies(drive: GoogleDrive, folder: string, newest: string, kept: Kept): Promise<void> {
  const copies = await drive.find(`${inFolder(folder)} and ${says("posBackupRole", "manifest")}`, "createdTime desc");
  const others = copies.filter((copy) => copy.id !== newest && !isAnothers(copy, kept.installation));
  const lastWhole = kept.lostPhotos && others.find(({ appProperties }) => appProperties.posPhotos !== "lacking");
  for (const copy of others.slice(backupKeepCount(kept.keepCount) - 1)) {
    if (copy === lastWhole) continue;
    const { id, appProperties } = copy;
    const { posSnapshot = "" } = appProperties;
    // Without it nobody knows which photos belong to the copy.
    if (!/^[0-9a-f-]+$/i.test(posSnapshot)) continue;
    const ofCopy = `${inFolder(folder)} and ${says("posSnapshot", posSnapshot)} and ${says("posBackupRole", "media")}`;
    const photos = await drive.find(ofCopy);
    for (const file of [id, ...photos.map((photo) => photo.id)]) await drive.remove(file);
  }
}
