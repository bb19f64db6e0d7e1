/**
 * The shop's data in a preview without the host: the browser's own store, one entry a key.
 */
export const previewStore = {
  get: (key: string): string | null => localStorage.getItem(key),
  set: (key: string, value: string): void => localStorage.setItem(key, value),
  remove: (key: string): void => localStorage.removeItem(key),
  keys: (): string[] => Array.from({ length: localStorage.length }, (_, index) => localStorage.key(index) ?? ""),
  entries: (): Record<string, string> =>
    Object.fromEntries(previewStore.keys().map((key) => [key, localStorage.getItem(key) ?? ""])),
};
