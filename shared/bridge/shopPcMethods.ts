export type PcRole = "single" | "server" | "counter";

/** This PC: how it is used, its folders, its window and what it opens. */
export interface ShopPcMethods {
  setupRole(input: { op: "get" } | { op: "choose"; role: PcRole }): Promise<{ role?: PcRole }>;
  restoreReviewStatus(): Promise<{
    pending: boolean;
    details?: Record<string, string>;
    users?: { id: string; name: string; role: string; username: string }[];
  }>;
  setWindowTheme(dark: boolean): Promise<void>;
  /** Nothing when the person closed the dialog. */
  chooseBackupFolder(): Promise<string | null>;
  openExternal(address: string): Promise<void>;
  /** A document that a screen wrote into an empty new window, shown in the print window. */
  openPrintWindow(html: string): Promise<void>;
  copyText(text: string): Promise<void>;
}
