/*
 * Puts texts and pictures on the system's clipboard and, on Windows, pastes into another program.
 * Windows gets there through PowerShell scripts that receive the bytes as $given. On other systems
 * the bytes are piped into the first installed program of a list, which then serves them to
 * whoever pastes.
 */
import { spawn } from "node:child_process";
import { Refusal } from "../../shared/refusal";
import { findProgram, runPowerShell } from "./programs";
import type { Clipboard } from "./types";

type LinuxProgram = [program: string, args: string[]];

const FOR_TEXTS: LinuxProgram[] = [
  ["xclip", ["-selection", "clipboard"]],
  ["xsel", ["--clipboard", "--input"]],
];
/**
 * Only a program that can be told the type of the bytes is of use here: without image/png a
 * picture would be offered as text.
 */
const FOR_PICTURES: LinuxProgram[] = [["xclip", ["-selection", "clipboard", "-t", "image/png"]]];

/**
 * Must stay longer than the script's own waiting, which is up to 10 s for the window and another
 * 1.5 s after that.
 */
const PASTE_LIMIT = 30_000;

/** The system's clipboard. */
export function createClipboard(): Clipboard {
  return {
    async writeText(text) {
      // These are UTF-8 bytes, and SET_TEXT decodes them as UTF-8; the two have to change
      // together.
      const bytes = Buffer.from(text);
      if (process.platform === "win32") await runPowerShell(SET_TEXT, { given: bytes });
      else await copy(bytes, ["wl-copy", []], FOR_TEXTS);
    },
    async writePicture(png) {
      if (process.platform === "win32") await runPowerShell(SET_PICTURE, { given: png });
      else await copy(png, ["wl-copy", ["--type", "image/png"]], FOR_PICTURES);
    },
    async pasteInto(program) {
      // Elsewhere no program may press keys in another.
      if (process.platform !== "win32") return;
      // The program's name travels in the environment, not in the script's text, so quotes or
      // dollar signs in it can't change the script.
      await runPowerShell(PASTE, { environment: { SHOP_PROGRAM: program }, limit: PASTE_LIMIT });
    },
  };
}

async function copy(bytes: Buffer, onWayland: LinuxProgram, elsewhere: LinuxProgram[]): Promise<void> {
  // Under Wayland its own program comes first, and the X11 programs remain as a second choice for
  // when wl-copy isn't installed.
  const programs = process.env.WAYLAND_DISPLAY ? [onWayland, ...elsewhere] : elsewhere;
  const found = programs.find(([program]) => findProgram(program));
  if (!found) throw new Refusal("Nothing was copied. Install xclip, then try again.");
  await handOver(found, bytes);
}

/** These programs stay in the background to serve the copy, so nothing of theirs may be waited for but the start. */
function handOver([program, args]: LinuxProgram, bytes: Buffer): Promise<void> {
  return new Promise((done, failed) => {
    // Output is ignored because a copy left in the background would hold such pipes open. For the
    // same reason "exit" is awaited and not "close".
    const child = spawn(program, args, { stdio: ["pipe", "ignore", "ignore"] });
    child.on("error", failed);
    child.on("exit", (code) => (code === 0 ? done() : failed(new Refusal("Nothing could be copied."))));
    // A program that ends before it has read everything breaks the pipe. Without a listener that
    // error would end the host; the exit code already reports the failure.
    child.stdin.on("error", () => {});
    child.stdin.end(bytes);
  });
}

const SET_TEXT = "Set-Clipboard -Value ([Text.Encoding]::UTF8.GetString($given))";

/**
 * The comma before $given wraps the bytes into a list of one, so that MemoryStream gets a single
 * array and not one argument for each byte.
 */
const SET_PICTURE = `
Add-Type -AssemblyName System.Windows.Forms, System.Drawing
$stream = New-Object IO.MemoryStream (,$given)
[Windows.Forms.Clipboard]::SetImage([Drawing.Image]::FromStream($stream))`;

/** The keys go to whatever window is in front: only the asked program may get them, once it has drawn itself. */
const PASTE = `
Add-Type -AssemblyName System.Windows.Forms
Add-Type -Namespace Shop -Name Front -MemberDefinition @'
[DllImport("user32.dll")]
public static extern IntPtr GetForegroundWindow();
[DllImport("user32.dll", CharSet = CharSet.Unicode)]
public static extern int GetWindowText(IntPtr window, System.Text.StringBuilder title, int length);
'@
function Test-InFront {
  $title = New-Object Text.StringBuilder 256
  [void][Shop.Front]::GetWindowText([Shop.Front]::GetForegroundWindow(), $title, 256)
  $title.ToString().Contains($env:SHOP_PROGRAM)
}
$end = (Get-Date).AddSeconds(10)
while (-not (Test-InFront) -and (Get-Date) -lt $end) { Start-Sleep -Milliseconds 250 }
Start-Sleep -Milliseconds 1500
if (Test-InFront) { [Windows.Forms.SendKeys]::SendWait('^v') }`;
