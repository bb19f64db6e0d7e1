/** The shop's registration with the Federal Board of Revenue, as it is stored and sent. */
export interface FbrConfig {
  enabled: boolean;
  protocol: "pos" | "di";
  posRegistrationNumber: string;
  sellerNTN: string;
  sellerBusinessName: string;
  sellerAddress: string;
  sellerProvince: string;
  environment: "sandbox" | "production";
  /** Only on its way in: the host takes it out, protects it and never hands it back. */
  token: string;
  tokenConfigured?: boolean;
  credentialId?: string;
}

export const FBR_DEFAULTS: FbrConfig = {
  enabled: false,
  protocol: "pos",
  posRegistrationNumber: "",
  sellerNTN: "",
  sellerBusinessName: "",
  sellerAddress: "",
  sellerProvince: "",
  environment: "sandbox",
  token: "",
};
