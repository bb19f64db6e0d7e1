/**
 * A refusal that a rule foresaw. Its message is the sentence the cashier reads.
 * Everything else that is thrown is a fault: logged whole, shown as the caller's fallback sentence.
 */
export class Refusal extends Error {
  override name = "Refusal";

  constructor(
    message: string,
    /** For channels whose answers carry a code beside the sentence. */
    readonly code?: string,
  ) {
    super(message);
  }
}
