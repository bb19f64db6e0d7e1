/*
 * Describes the shape of every request that the store accepts, with op deciding which fields
 * belong to it. Fields that a shape does not list are dropped in parsing, so a new one must be
 * added here before an operation can see it. The closing satisfies makes the compiler compare the
 * shapes with StoreRequest, but an optional field that is missing here still compiles. Page
 * numbers and sizes must be whole and above zero, so page 0 is refused.
 */
import * as z from "zod";
import type { StoreRequest } from "../../../shared/bridge/storeChannel";

const key = z.string();
/**
 * Both sides are text: a list or an object has to be serialised by the sender, or the request is
 * refused.
 */
const entries = z.record(z.string(), z.string());
/**
 * Numbers and texts pass as they come: 7 stays a number and "7" a text.
 */
const ids = z.array(z.union([z.string(), z.number()]));
const change = z.object({
  upsert: z.array(z.string()).optional(),
  remove: z.array(z.string()).optional(),
  front: z.boolean().optional(),
});

/**
 * A plain object rather than a schema, so that salesQuery, salesPage and salesSums can spread the
 * same fields.
 */
const salesFilter = {
  businessFrom: z.string().optional(),
  businessTo: z.string().optional(),
  search: z.string().optional(),
  searchesBuyers: z.boolean().optional(),
  orWithin: z.boolean().optional(),
  statuses: z.array(z.enum(["completed", "partially_returned", "fully_returned", "returned"])).optional(),
  paymentMethod: z.string().optional(),
  isAboveRate: z.boolean().optional(),
};

/** What the store is asked. A text in the place of a list would else be taken for the list of its letters. */
export const storeRequestSchema = z.discriminatedUnion("op", [
  z.object({ op: z.literal("get"), key }),
  z.object({ op: z.literal("set"), key, value: z.string() }),
  z.object({ op: z.literal("setMany"), entries }),
  z.object({ op: z.literal("remove"), key }),
  z.object({ op: z.literal("keys") }),
  z.object({ op: z.literal("stage"), batch: z.string(), changes: z.record(z.string(), change) }),
  z.object({
    op: z.literal("patch"),
    changes: z.record(z.string(), change),
    sets: entries,
    staged: z.object({ batch: z.string(), size: z.int().positive() }).optional(),
  }),
  z.object({
    op: z.literal("restore"),
    entries,
    exportedAt: z.string().optional(),
    shopId: z.string().optional(),
    shopName: z.string().optional(),
  }),
  z.object({ op: z.literal("export") }),
  z.object({ op: z.literal("migrate"), entries }),
  z.object({ op: z.literal("preload"), stage: z.string() }),
  z.object({ op: z.literal("saveImage"), dataUrl: z.string() }),
  z.object({
    op: z.literal("salesQuery"),
    key,
    ids: ids.optional(),
    productIds: ids.optional(),
    from: z.number().optional(),
    to: z.number().optional(),
    isOwedByBank: z.boolean().optional(),
    idsOnly: z.boolean().optional(),
    ...salesFilter,
  }),
  z.object({
    op: z.literal("salesPage"),
    key,
    page: z.int().positive(),
    pageSize: z.int().positive(),
    ...salesFilter,
  }),
  z.object({ op: z.literal("salesSums"), key, ...salesFilter }),
  z.object({ op: z.literal("salesStats"), key }),
  z.object({ op: z.literal("lastBillDay"), key }),
  z.object({
    op: z.literal("movesQuery"),
    key,
    from: z.string().optional(),
    to: z.string().optional(),
    productIds: ids.optional(),
  }),
]) satisfies z.ZodType<StoreRequest>;
