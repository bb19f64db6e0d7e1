/*
 * Turns the wizard's answers into stored settings and signs the new admin in. The password is
 * hashed first, then the FBR settings are saved, then the admin and the shop's profile together,
 * and the sign-in comes last. A failure in any of the saving steps rejects the call, whereas a
 * failed sign-in is only logged.
 */
import { ROLE_TITLES } from "../../shared/people/accounts";
import { hashPassword } from "../../shared/people/passwords";
import type { SetupAdmin } from "../../shared/records/account";
import { FBR_DEFAULTS, type FbrConfig } from "../../shared/sale/fbrSettings";
import { saveFbrSettings, saveSetupResult } from "../core/settings";
import { storedBackupFolder } from "./backupFolder";
import type { Answers } from "./wizardState";

/** Makes the shop of the answers. The last write stores everything that makes it one, or nothing. */
export async function installShop(answers: Answers): Promise<void> {
  const admin = await firstAdmin(answers);
  // This comes before the shop itself: if it fails, no shop exists yet and the setup can be run
  // again.
  await saveFbrSettings(fbrSettings(answers));
  await saveSetupResult({
    admin,
    adminEmail: answers.adminEmail.trim(),
    businessType: answers.businessTypeId,
    dbPath: answers.dbPath.trim(),
    backupPath: storedBackupFolder(answers.dbPath),
    profile: {
      name: answers.shopName.trim(),
      owner: answers.ownerName.trim(),
      phone: answers.phone.trim(),
      address: answers.address.trim(),
      currency: answers.currency,
      logo: answers.logo,
    },
  });

  // The password goes in exactly as typed, untrimmed, because `firstAdmin` hashed it that way. The
  // username is the lowered and trimmed one that was stored.
  const account = { username: admin.username, password: answers.adminPassword, role: admin.role };
  // The shop stands by now: without a session it opens with its sign-in page.
  await window.posDesktop?.login?.(account).catch((error) => console.error("The first sign-in failed.", error));
}

async function firstAdmin({ ownerName, adminUsername, adminPassword }: Answers): Promise<SetupAdmin> {
  return {
    id: "setup-admin-1",
    name: ownerName.trim(),
    role: "admin",
    title: ROLE_TITLES.admin,
    initials: ownerInitials(ownerName),
    gradient: "from-blue-600 to-indigo-700",
    username: adminUsername.toLowerCase().trim(),
    passwordHash: await hashPassword(adminPassword),
  };
}

export function ownerInitials(name: string): string {
  // `Array.from` splits by whole characters, so a letter made of two code units is not cut in
  // half.
  const letters = name.split(" ").map((word) => Array.from(word)[0] ?? "");
  // Cut after the change to capitals, which can lengthen the text: "ß" becomes "SS".
  return Array.from(letters.join("").toUpperCase()).slice(0, 2).join("") || "AD";
}

function fbrSettings(answers: Answers): FbrConfig {
  if (!answers.fbrRegistered) return FBR_DEFAULTS;
  return {
    ...FBR_DEFAULTS,
    enabled: true,
    posRegistrationNumber: answers.fbrPosNumber.trim(),
    sellerNTN: answers.fbrNTN.trim(),
    token: answers.fbrToken.trim(),
    sellerBusinessName: answers.shopName.trim(),
    sellerAddress: answers.address.trim(),
  };
}
