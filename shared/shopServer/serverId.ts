/** Begins the external ids of the shop server's own articles; other programs' rows have other ones. */
export const OF_SERVER = "mc:";

/** What the shop server itself calls an article; nothing for one that isn't its own. */
export const serverIdOf = (externalId: string | undefined): string | undefined =>
  externalId?.startsWith(OF_SERVER) ? externalId.slice(OF_SERVER.length) : undefined;
