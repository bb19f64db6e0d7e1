/*
 * Only reading and writing exist here; the cast hides that from the compiler, so tested code must
 * call nothing else.
 */
import type { SecretFile } from "./secretFile";

/** Keeps its secret in memory alone. */
export function testSecretFile<Content>(): SecretFile<Content> {
  let content: Content | undefined;
  const file: Pick<SecretFile<Content>, "read" | "write"> = {
    read: () => content,
    write(next) {
      content = next;
      return true;
    },
  };
  return file as SecretFile<Content>;
}
