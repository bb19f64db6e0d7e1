/*
 * Pins how a chosen folder becomes the backup folder, and how a typed path is tidied or refused
 * before it is stored.
 */
import { expect, test } from "vitest";
import { backupFolderFor, storedBackupFolder } from "./backupFolder";

test.each([
  ["D:\\", "D:\\KavroPOS\\Backups"],
  ["D:\\Shop\\kavropos", "D:\\Shop\\kavropos\\Backups"],
  ["D:\\KavroPOS\\Backups\\", "D:\\KavroPOS\\Backups"],
  ["D:\\MyKavroPOS", "D:\\MyKavroPOS\\KavroPOS\\Backups"],
  ["/home/amina", "/home/amina/KavroPOS/Backups"],
])("backups for the chosen folder %s go to %s", (chosen, folder) => {
  expect(backupFolderFor(chosen)).toBe(folder);
});

// A drive keeps its separator, a network share its leading pair, and a relative path gives
// undefined.
test.each([
  ["D:\\Backups\\", "D:\\Backups"],
  [" E:\\ ", "E:\\"],
  ["\\\\server\\shop", "\\\\server\\shop"],
  ["Backups", undefined],
])("the typed folder %j is stored as %j", (typed, stored) => {
  expect(storedBackupFolder(typed)).toBe(stored);
});
