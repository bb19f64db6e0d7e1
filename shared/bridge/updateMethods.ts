import type { Push } from "./channel";

export interface UpdateState {
  status:
    | "unconfigured"
    | "idle"
    | "checking"
    | "current"
    | "available"
    | "downloading"
    | "downloaded"
    | "installing"
    | "error";
  version?: string;
  percent?: number;
  transferredBytes?: number;
  totalBytes?: number;
  message?: string;
  [detail: string]: unknown;
}

/** New versions and the maker's announcements. */
export interface UpdateMethods {
  updateStatus(): Promise<UpdateState>;
  checkForUpdates(): Promise<UpdateState>;
  downloadUpdate(): Promise<UpdateState>;
  installUpdate(): Promise<UpdateState>;
  onUpdateState: Push<UpdateState>;
  getPosBanner(): Promise<unknown>;
  onPosBannerChanged: Push<unknown>;
}
