import { fetchCopy } from "./fetchCopy";
import { uploadCopy } from "./uploadCopy";

/** Encrypting and checking copies would keep the shop waiting: each of these runs in a thread of its own. */
export const driveTasks = { uploadCopy, fetchCopy };

export type DriveTasks = typeof driveTasks;
