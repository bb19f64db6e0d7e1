import { type DriveFile, FOLDER_TYPE, type GoogleDrive } from "./googleDrive";
import { patiently } from "./patiently";

const NAME = "Merivo Backups";

/** What the files of a copy say about themselves. */
export interface CopyNotes extends Record<string, string> {
  /** The backup itself, or one of its photos. */
  posBackupRole: "manifest" | "media";
  /** The same for all files of one copy. */
  posSnapshot: string;
  /** The PC that has made it: several shops can share a Google account. */
  posInstallation: string;
  /** Whether it was made while photos of products were lost. */
  posPhotos: "all" | "lacking";
  /** Which shop it is of, for people to read. */
  posShop: string;
  /** The name of its PC, and the business date of the last bill there: one that was left switched on sells nothing. */
  posPc: string;
  posLastBill: string;
}

/** The folder of the copies, which is made where there is none. */
export function copiesFolder(drive: GoogleDrive): Promise<string> {
  const search = `name = '${NAME}' and mimeType = '${FOLDER_TYPE}'`;
  return patiently(async () => {
    const [first] = await drive.find(search, "createdTime");
    return first?.id ?? (await drive.createFolder(NAME));
  });
}

/** The part of a search that means the files of a folder. */
export const inFolder = (id: string): string => `'${id.replaceAll("'", "\\'")}' in parents`;

/** The part of a search that means the files that say this about themselves. */
export const says = (key: keyof CopyNotes, value: string): string =>
  `appProperties has { key='${key}' and value='${value}' }`;

/** Copies of older versions don't say who has made them. */
export function isAnothers({ appProperties: { posInstallation } }: DriveFile, installation: string): boolean {
  return posInstallation !== undefined && posInstallation !== installation;
}
