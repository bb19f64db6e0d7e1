/*
 * Checks the FBR commands, a save with its settings or a bare status, and fills in defaults for
 * most omitted settings. Unknown fields are rejected, not dropped.
 */
import * as z from "zod";
import type { FbrConfig } from "../../../shared/sale/fbrSettings";

/**
 * Trimming comes before the length check, so 80 characters with spaces around them still pass
 * text(80).
 */
const text = (longest: number) => z.string().trim().max(longest);

/** What the screens may send as the shop's registration. */
export const fbrSettingsSchema: z.ZodType<FbrConfig> = z.strictObject({
  enabled: z.boolean(),
  protocol: z.enum(["pos", "di"]).default("pos"),
  posRegistrationNumber: text(80).default(""),
  sellerNTN: text(30).default(""),
  sellerBusinessName: text(200).default(""),
  sellerAddress: text(500).default(""),
  sellerProvince: text(80).default(""),
  environment: z.enum(["sandbox", "production"]).default("sandbox"),
  token: text(4096).default(""),
  tokenConfigured: z.boolean().optional(),
  credentialId: text(80).optional(),
});

export const fbrCommandSchema = z.discriminatedUnion("op", [
  z.strictObject({ op: z.literal("save"), settings: fbrSettingsSchema }),
  z.strictObject({ op: z.literal("status") }),
]);
