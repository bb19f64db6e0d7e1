import { z } from "zod";

const text = (longest: number) => z.string().trim().max(longest);

/** The shop's registration with the Federal Board of Revenue, as it is stored and sent. */
export const fbrSettingsSchema = z.strictObject({
  enabled: z.boolean(),
  protocol: z.enum(["pos", "di"]).default("pos"),
  posRegistrationNumber: text(80).default(""),
  sellerNTN: text(30).default(""),
  sellerBusinessName: text(200).default(""),
  sellerAddress: text(500).default(""),
  sellerProvince: text(80).default(""),
  environment: z.enum(["sandbox", "production"]).default("sandbox"),
  /** Only on its way in: the host takes it out, protects it and never hands it back. */
  token: text(4096).default(""),
  tokenConfigured: z.boolean().optional(),
  credentialId: text(80).optional(),
});

export type FbrConfig = z.infer<typeof fbrSettingsSchema>;

export const FBR_DEFAULTS: FbrConfig = fbrSettingsSchema.parse({ enabled: false });

export const fbrCommandSchema = z.discriminatedUnion("op", [
  z.strictObject({ op: z.literal("save"), settings: fbrSettingsSchema }),
  z.strictObject({ op: z.literal("status") }),
]);
