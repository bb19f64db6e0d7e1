/** The same orderly end as when the system closes the shop; Windows knows no signal that would do it. */
export const closeShop = (): unknown => process.emit("SIGTERM", "SIGTERM");
