import { median, reportLimit } from "./measure";
import { slowestKey, watchKeys } from "./reportScreens";
import { answer, goTo, openWindow } from "./window";

const SEARCH = "Search product, barcode, ref, party…";
const SEARCHED = "basmati inv-0001";
/** The movements that were asked for are there, and not those from before. */
const SHOWN = '[aria-busy="false"] [aria-label="Stock movements"]';

/** A million stock movements with real keys: all years, their pages, and a search through them. */
export async function measureMovements(folder: string): Promise<void> {
  const { page, close } = await openWindow(folder);
  await goTo(page, "/stock-movement", SEARCH);
  const press = async (name: string) => {
    await page.getByRole("button", { name, exact: true }).focus();
    return answer(page, "Enter", SHOWN);
  };
  await watchKeys(page);
  const opening = press("All Time");
  let isOver = false;
  void opening.then(() => {
    isOver = true;
  });
  while (!isOver) {
    await page.waitForTimeout(100);
    await page.keyboard.press("Tab");
  }
  reportLimit("All stock movements stand", (await opening) / 1_000, 3, "s");
  reportLimit("  their next page", await press("Next"), 1_000, "ms");

  await page.getByPlaceholder(SEARCH).click();
  const letters: number[] = [];
  for (const letter of SEARCHED) letters.push(await answer(page, letter, SHOWN));
  reportLimit("  a search in them", Math.max(...letters), 1_000, "ms", `median ${median(letters).toFixed(0)}`);
  reportLimit("  a key that is pressed meanwhile", await slowestKey(page), 100, "ms", "the slowest");
  await close();
}
