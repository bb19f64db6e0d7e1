import koffi from "koffi";

const shell = koffi.load("shell32.dll");
/** What Windows shall open, and how. It adds the started process where `how` asks for that. */
export const QUESTION = koffi.struct({
  size: "uint32_t",
  how: "uint32_t",
  window: "void *",
  verb: "str16",
  target: "str16",
  parameters: "str16",
  folder: "str16",
  show: "int",
  started: "void *",
  id: "void *",
  kind: "str16",
  kindKey: "void *",
  hotKey: "uint32_t",
  icon: "void *",
  process: "void *",
});
export const shellExecute = shell.func("ShellExecuteExW", "bool", [koffi.inout(koffi.pointer(QUESTION))]);
/** No message of Windows' own, and the answer once the program has started. */
export const SILENT = 0x400 | 0x100;
const SHOW = 1;

/** Opens a folder or an address with the program that Windows has for it, or starts a program. False when that fails. */
export function openTarget(target: string, parameters?: string): boolean {
  return shellExecute({ size: koffi.sizeof(QUESTION), how: SILENT, target, parameters, show: SHOW });
}
