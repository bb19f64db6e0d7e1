import { Refusal } from "../../shared/refusal";

const CODE = "silent-folder";

/** Why nothing was done in a chosen folder, or in that of a file. */
export const silentFolder = (folder = "The disk of this PC") =>
  new Refusal(
    `${folder} does not answer. Check that its drive is connected, or choose another folder for the backups.`,
    CODE,
  );

export const isSilentFolder = (error: unknown): boolean => error instanceof Refusal && error.code === CODE;
