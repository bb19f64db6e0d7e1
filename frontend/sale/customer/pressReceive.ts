/** Marks the block that takes money for what is owed from before. */
export const RECEIVE_BLOCK = { "data-receive": "" } as const;

const LONGEST_WAIT_MS = 2_000;

/** Takes the money that stands there, as its button does, and waits for the answer if that comes soon. */
export async function pressReceive(): Promise<void> {
  const button = document.querySelector<HTMLButtonElement>("[data-receive] button");
  button?.click();
  const start = performance.now();
  const isUnderWay = () => button?.isConnected && button.ariaBusy === "true";
  do await new Promise((next) => setTimeout(next, 20));
  while (isUnderWay() && performance.now() - start < LONGEST_WAIT_MS);
}
