import type { Push } from "./channel";

export interface UpdateState {
  status:
    | "idle"
    | "checking"
    | "available"
    | "downloading"
    | "ready"
    | "installing"
    | "error"
    /** This installation was given no address to ask. */
    | "unconfigured"
    /** There is no host that could update itself. */
    | "unsupported";
  currentVersion: string;
  /** The version on offer. */
  version?: string;
  /** How much of it has been downloaded, from 0 to 100. */
  percent: number;
  /** A sentence about the state, or empty. */
  message: string;
  canDownload: boolean;
  canInstall: boolean;
  sizeBytes?: number;
  transferredBytes?: number;
}

/** What the maker has to say to the shops. A dismissed announcement is remembered by its id. */
export type PosBanner =
  | {
      id: string;
      kind: "text";
      /** The colour and the icon. */
      tone?: string;
      title?: string;
      text: string;
      /** Whether it is also shown to those who are signed in. */
      showInApp?: boolean;
    }
  | {
      id: string;
      kind: "image";
      title?: string;
      /** The picture itself, as a data address. */
      image: string;
      orientation: "horizontal" | "vertical";
    };

/** New versions and the maker's announcements. */
export interface UpdateMethods {
  updateStatus(): Promise<UpdateState>;
  checkForUpdates(): Promise<UpdateState>;
  /** Answers as soon as the download has begun; how it goes on is pushed. */
  downloadUpdate(): Promise<UpdateState>;
  /** Closes the shop. The new version opens it again. */
  installUpdate(): Promise<UpdateState>;
  onUpdateState: Push<UpdateState>;
  getPosBanner(): Promise<PosBanner | null>;
  onPosBannerChanged: Push<PosBanner | null>;
}
