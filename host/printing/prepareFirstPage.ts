import type { HostContext } from "../context";

/** Until then the PC is busy with opening the shop. */
const AFTER_START = 10_000;

/** The first receipt of the day must not wait for a browser to start. Answers what calls it off. */
export function prepareFirstPage({ desktop, log }: Pick<HostContext, "desktop" | "log">): () => void {
  const prepare = async () => {
    const printers = await desktop.printers.list();
    if (printers.length > 0) await desktop.pages.start();
  };
  const timer = setTimeout(() => {
    prepare().catch((error) => log.error("Printing could not be made ready.", error));
  }, AFTER_START);
  return () => clearTimeout(timer);
}
