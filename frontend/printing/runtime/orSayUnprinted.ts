import { showFailure } from "../../core/showFailure";

/** For a receipt that nobody waits for: says why it could not be printed. */
export function orSayUnprinted(printing: Promise<unknown>): void {
  printing.catch((failure) => showFailure(failure, "Receipt could not be printed."));
}
