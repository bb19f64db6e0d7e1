import { spawn } from "node:child_process";
import { accessSync, constants, statSync } from "node:fs";
import { delimiter, join } from "node:path";

const LONGEST_START = 3_000;

/** How a program of the system ended. */
export interface ProgramEnd {
  code: number;
  output: string;
  problem: string;
}

interface ProgramRun {
  input?: string | Uint8Array;
  environment?: Record<string, string>;
  /** Milliseconds after which the program is ended. Without it a person may take her time. */
  limit?: number;
}

/** Where a program lies on the PATH, or nothing when it isn't installed. */
export function findProgram(name: string): string | null {
  for (const folder of (process.env.PATH ?? "").split(delimiter)) {
    if (folder && isProgram(join(folder, name))) return join(folder, name);
  }
  return null;
}

function isProgram(file: string): boolean {
  try {
    accessSync(file, constants.X_OK);
    return statSync(file).isFile();
  } catch {
    return false;
  }
}

/** Runs a program by argument list, never through a shell. Rejects only when it can't be started. */
export function runProgram(program: string, args: string[], run: ProgramRun = {}): Promise<ProgramEnd> {
  return new Promise((resolve, reject) => {
    const child = spawn(program, args, {
      env: { ...process.env, ...run.environment },
      timeout: run.limit,
      windowsHide: true,
    });
    const output: Buffer[] = [];
    const problem: Buffer[] = [];
    child.stdout.on("data", (part: Buffer) => output.push(part));
    child.stderr.on("data", (part: Buffer) => problem.push(part));
    child.on("error", reject);
    child.on("close", (code) =>
      resolve({
        code: code ?? -1,
        output: Buffer.concat(output).toString(),
        problem: Buffer.concat(problem).toString(),
      }),
    );
    // A program that ends without reading its input tells why through its exit code.
    child.stdin.on("error", () => {});
    child.stdin.end(run.input);
  });
}

/**
 * Starts a program with a window of its own. Some keep running as long as the window: one that still does after a
 * moment has started well.
 */
export function startProgram(program: string, args: string[]): Promise<void> {
  return new Promise((done, failed) => {
    const child = spawn(program, args, { detached: true, stdio: "ignore" });
    const patience = setTimeout(done, LONGEST_START);
    child.unref();
    child.on("error", failed);
    child.on("exit", (code) => {
      clearTimeout(patience);
      if (code === 0) done();
      else failed(new Error(`${program} ended with ${code}.`));
    });
  });
}

interface PowerShellRun extends Omit<ProgramRun, "input"> {
  given?: Uint8Array;
}

/**
 * Runs a fixed PowerShell script. What changes from call to call travels in the environment or as the bytes that the
 * script finds in `$given`, never inside the script.
 */
export async function runPowerShell(script: string, { given, ...run }: PowerShellRun = {}): Promise<string> {
  const end = await runProgram(powerShell(), powerShellArguments(script), { ...run, input: asLine(given) });
  if (end.code !== 0) throw new Error(`PowerShell ended with ${end.code}: ${end.problem.trim()}`);
  return end.output.trim();
}

function powerShell(): string {
  return join(process.env.SystemRoot ?? "C:\\Windows", "System32", "WindowsPowerShell", "v1.0", "powershell.exe");
}

const asLine = (given: Uint8Array = Buffer.of()) => Buffer.from(given).toString("base64");

/** The answer is written past PowerShell's own output, which has the old code page and may break long lines. */
function powerShellArguments(script: string): string[] {
  const whole = `
$ErrorActionPreference = 'Stop'
[Console]::OutputEncoding = New-Object Text.UTF8Encoding $false
$given = [Convert]::FromBase64String(-join @($input))
& {
${script}
} | ForEach-Object { [Console]::Out.WriteLine($_) }`;
  return ["-NoProfile", "-NonInteractive", "-STA", "-Command", whole];
}
