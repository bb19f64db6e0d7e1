import koffi from "koffi";
import { QUESTION, SILENT, shellExecute } from "../../desktop/windows/openTarget";

const kernel = koffi.load("kernel32.dll");
const lastError = kernel.func("uint32_t GetLastError()");
const waitFor = kernel.func("uint32_t WaitForSingleObject(void *process, uint32_t limit)");
const exitCodeOf = kernel.func("bool GetExitCodeProcess(void *process, _Out_ uint32_t *code)");
const closeHandle = kernel.func("bool CloseHandle(void *handle)");
const windowInFront = koffi.load("user32.dll").func("void *GetForegroundWindow()");

const KEEP_PROCESS = 0x40;
const HIDDEN = 0;
const FOREVER = 0xffffffff;
const CANCELLED = 1223;

/**
 * Runs a program with an administrator's rights, which Windows asks the person at the PC for. Answers its exit code, or
 * nothing when she has said no.
 */
export function runAsAdministrator(program: string, parameters: readonly string[]): Promise<number | undefined> {
  const question = {
    size: koffi.sizeof(QUESTION),
    how: SILENT | KEEP_PROCESS,
    // Else Windows' question would only blink in the taskbar.
    window: windowInFront(),
    verb: "runas",
    target: program,
    // Neither a path nor an account can have quotation marks.
    parameters: parameters.map((parameter) => `"${parameter}"`).join(" "),
    show: HIDDEN,
    process: null,
  };
  return new Promise((resolve, reject) => {
    shellExecute.async(question, (fault: unknown, isStarted: boolean) => {
      const error = lastError();
      if (isStarted) waitFor.async(question.process, FOREVER, () => resolve(takeExitCode(question.process)));
      else if (error === CANCELLED) resolve(undefined);
      else reject(new Error(`Windows didn't start ${program}: ${fault ?? error}.`));
    });
  });
}

function takeExitCode(process: unknown): number {
  const code = [0];
  exitCodeOf(process, code);
  closeHandle(process);
  return code[0] ?? 0;
}
