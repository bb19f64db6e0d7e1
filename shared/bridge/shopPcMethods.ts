export type PcRole = "single" | "server" | "counter";

/** This PC: how it is used, its folders, its window and what it opens. */
export interface ShopPcMethods {
  setupRole(input: { op: "get" } | { op: "choose"; role: PcRole }): Promise<{ role?: PcRole }>;
  setWindowTheme(dark: boolean): Promise<void>;
  /**
   * Shows a document in a window of its own, from which it prints itself or the person prints it.
   * The title is for documents without one. False when no window opened.
   */
  openPrintWindow(html: string, title?: string): Promise<boolean>;
}
