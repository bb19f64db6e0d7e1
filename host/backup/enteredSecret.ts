import { join } from "node:path";
import type { HostContext } from "../context";
import { SecretFile } from "../desktop/secretFile";

/** A secret of the data folder that people can enter again. */
export const enteredSecret =
  <Content>(name: string) =>
  ({ dataFolder, desktop, log }: HostContext) =>
    new SecretFile<Content>(join(dataFolder, name), desktop.secrets, { log, isReplaceable: true });
