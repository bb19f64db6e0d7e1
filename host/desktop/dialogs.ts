/*
 * Asks the person for a folder, a file or a place to save, and returns the chosen path, or null
 * when the dialog was closed without a choice. On Windows a script that prepares one dialog is
 * joined with SHOW, which displays it and prints the answer. Elsewhere each question is worded
 * twice, for zenity and for kdialog, and ask runs the one that is installed, zenity first.
 */
import { homedir } from "node:os";
import { join } from "node:path";
import { Refusal } from "../../shared/refusal";
import { findProgram, runPowerShell, runProgram } from "./programs";
import type { Dialogs } from "./types";

/** The system's own dialogs for folders and files. Extensions come without their point. */
export function createDialogs(): Dialogs {
  return process.platform === "win32" ? windowsDialogs : linuxDialogs;
}

const linuxDialogs: Dialogs = {
  // The slash at the end makes zenity open inside the start folder; without it the folder would be
  // marked within its parent.
  chooseFolder: (title, start = homedir()) =>
    ask(
      ["--file-selection", "--directory", `--title=${title}`, `--filename=${start}/`],
      ["--title", title, "--getexistingdirectory", start],
    ),
  chooseFile: (title, extensions) => {
    // Patterns can tell capitals from small letters here, so both spellings are given: "csv"
    // becomes "*.csv *.CSV".
    const patterns = extensions.flatMap((extension) => [`*.${extension}`, `*.${extension.toUpperCase()}`]).join(" ");
    return ask(
      ["--file-selection", `--title=${title}`, `--file-filter=${patterns}`],
      ["--title", title, "--getopenfilename", homedir(), patterns],
    );
  },
  chooseSaveFile: (title, name) =>
    ask(
      ["--file-selection", "--save", "--confirm-overwrite", `--title=${title}`, `--filename=${join(homedir(), name)}`],
      ["--title", title, "--getsavefilename", join(homedir(), name)],
    ),
};

async function ask(zenity: string[], kdialog: string[]): Promise<string | null> {
  // Without a screen the dialogs end as if somebody had closed them.
  if (!process.env.DISPLAY && !process.env.WAYLAND_DISPLAY) throw new Refusal("This PC has no screen for a dialog.");
  // Both programs share the meaning of their exit codes, so one reading of the answer below serves
  // for either.
  const answer = findProgram("zenity")
    ? await runProgram("zenity", zenity)
    : findProgram("kdialog")
      ? await runProgram("kdialog", kdialog)
      : null;
  if (!answer) throw new Refusal("This PC has no dialog to choose files with. Install zenity, then try again.");
  // Only the line break that the dialog adds is cut off. A full trim would damage a path that ends
  // with a space.
  if (answer.code === 0) return answer.output.replace(/\n$/, "") || null;
  if (answer.code === 1) return null;
  // Any other code is a fault of the dialog, not a decision of the person, so it must not pass as
  // a cancelled choice.
  throw new Error(`The file dialog ended with ${answer.code}: ${answer.problem.trim()}`);
}

const windowsDialogs: Dialogs = {
  chooseFolder: (title, start = homedir()) => askWindows(CHOOSE_FOLDER, { SHOP_TITLE: title, SHOP_START: start }),
  chooseFile: (title, extensions) => {
    // A Windows filter is a label and its patterns, divided by a bar. The patterns serve as their
    // own label: "csv" and "txt" give "*.csv;*.txt|*.csv;*.txt".
    const patterns = extensions.map((extension) => `*.${extension}`).join(";");
    return askWindows(CHOOSE_FILE, { SHOP_TITLE: title, SHOP_FILTER: `${patterns}|${patterns}` });
  },
  chooseSaveFile: (title, name) => askWindows(CHOOSE_SAVE_FILE, { SHOP_TITLE: title, SHOP_NAME: name }),
};

async function askWindows(dialog: string, environment: Record<string, string>): Promise<string | null> {
  // SHOW prints nothing unless the dialog ended with OK, so an empty answer means that it was
  // cancelled.
  return (await runPowerShell(`${dialog}\n${SHOW}`, { environment })) || null;
}

/**
 * Each of the three scripts must leave the dialog in $dialog and the name of the property that
 * holds the path in $answer, because SHOW reads both.
 */
const CHOOSE_FOLDER = `
Add-Type -AssemblyName System.Windows.Forms
$dialog = New-Object Windows.Forms.FolderBrowserDialog
$dialog.Description = $env:SHOP_TITLE
$dialog.SelectedPath = $env:SHOP_START
$answer = 'SelectedPath'`;

const CHOOSE_FILE = `
Add-Type -AssemblyName System.Windows.Forms
$dialog = New-Object Windows.Forms.OpenFileDialog
$dialog.Title = $env:SHOP_TITLE
$dialog.Filter = $env:SHOP_FILTER
$answer = 'FileName'`;

/**
 * The extension of the suggested name is added when somebody types a name without one: after a
 * suggestion of "sales.csv", "may" is saved as "may.csv".
 */
const CHOOSE_SAVE_FILE = `
Add-Type -AssemblyName System.Windows.Forms
$dialog = New-Object Windows.Forms.SaveFileDialog
$dialog.Title = $env:SHOP_TITLE
$dialog.FileName = $env:SHOP_NAME
$dialog.DefaultExt = [IO.Path]::GetExtension($env:SHOP_NAME)
$answer = 'FileName'`;

/** Without an owner in front the dialog would open behind the shop's window, or not be seen at all. */
const SHOW = `
$owner = New-Object Windows.Forms.Form -Property @{ TopMost = $true; ShowInTaskbar = $false; Opacity = 0 }
$owner.Show()
if ($dialog.ShowDialog($owner) -eq 'OK') { $dialog.$answer }`;
