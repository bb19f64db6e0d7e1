import * as z from "zod";

/**
 * What the screen of the import, the host and the import's own thread say to each other. Lengths of texts are counted
 * as JavaScript counts them.
 */
const TOO_LONG = "A table or column of this source has a name of more than 256 characters, which can't be imported.";
const named = (whenEmpty?: string) => z.string().min(1, whenEmpty).max(256, TOO_LONG);
const name = named();
const field = z.string().max(64);
const count = z.int().nonnegative();
const jobId = z.uuid();

/** What a row of another program becomes, in the order in which they are imported: each may refer to earlier ones. */
export const entitySchema = z.enum([
  "category",
  "supplier",
  "customer",
  "product",
  "variant",
  "price",
  "stock",
  "sale",
  "saleLine",
  "purchase",
  "ledger",
  "cashTxn",
  "stockMove",
  "employee",
  "user",
  "activity",
]);
export type ImportEntity = z.infer<typeof entitySchema>;

/** How the rows of a table become records. */
export const mappingSchema = z.object({
  /** The choice on the screen; the table's name where there is none. */
  id: name.optional(),
  sourceTable: named("Choose the source table of each table mapping."),
  targetEntity: entitySchema,
  /** Tells the rows apart, so that none is imported twice. */
  idColumn: named("Choose the primary key of each table mapping."),
  /** The source's column by the shop's field. */
  columns: z.record(field, z.string().max(256, TOO_LONG)),
  /** Fields without which a row is left out. */
  required: z.array(field).optional(),
  /** Fields that name a row of another table, with that table. */
  references: z.record(field, z.string().max(256, TOO_LONG)).optional(),
  /** Several columns that tell the rows apart only together. */
  identityColumns: z.array(name).min(1).max(8).optional(),
  /** Takes only the rows with one of these values, compared as text. */
  where: z
    .object({ column: name, in: z.array(z.union([z.string().max(1024), z.number(), z.boolean()])).max(1000) })
    .optional(),
});
export type SentMapping = z.infer<typeof mappingSchema>;

export const TEXT_ENCODINGS = ["windows-1256", "windows-1252", "cp720", "cp864", "utf-8"] as const;

const filePath = z.string().min(1).max(32_768);

export const importCommandSchema = z.discriminatedUnion("op", [
  z.object({ op: z.literal("choose") }),
  z.object({ op: z.literal("openFolder"), filePath: filePath.optional() }),
  z.object({ op: z.literal("open"), filePath, password: z.string().max(1024).optional() }),
  z.object({ op: z.literal("encoding"), jobId, encoding: z.enum(TEXT_ENCODINGS) }),
  z.object({ op: z.literal("cancel"), jobId }),
  z.object({ op: z.literal("archive"), jobId }),
  z.object({
    op: z.literal("commit"),
    jobId,
    selected: z.array(z.string().max(256, TOO_LONG)).min(1).max(1000, "Tick no more than 1,000 tables at once."),
    mode: z.enum(["merge", "replace"]),
    /** The branch of the old program whose records are taken. */
    shopId: z.string().min(1).max(128),
    applyShopProfile: z.boolean().optional(),
    /** The answer to the question whose data it is. */
    program: z.int().positive().optional(),
    /** Takes the place of the mappings that the source was recognised by. */
    mappings: z.array(mappingSchema).max(100, "Map no more than 100 tables at once.").optional(),
  }),
]);
export type ImportCommand = z.infer<typeof importCommandSchema>;
/** One command, by its name. */
export type ImportCommandOf<Op extends ImportCommand["op"]> = Extract<ImportCommand, { op: Op }>;

export const importResponseSchema = z.object({
  jobId: jobId.optional(),
  /** Nothing was chosen. */
  cancelled: z.boolean().optional(),
  /** A spreadsheet, which the screens read themselves. */
  manualFile: z.object({ name: z.string(), dataBase64: z.string() }).optional(),
});
export type ImportResponse = z.infer<typeof importResponseSchema>;

const choiceSchema = z.object({
  id: z.string(),
  entity: entitySchema,
  label: z.string().optional(),
  blockedReason: z.string().optional(),
  /** How many of the table's rows it takes. */
  rows: count.optional(),
  /** Choices that must be imported with it or before it. */
  needs: z.array(z.string()).optional(),
});
export type ImportChoice = z.infer<typeof choiceSchema>;

const cellSchema = z.union([z.string(), z.number(), z.boolean(), z.null()]);

const tableSchema = z.object({
  name: z.string(),
  rowCount: count,
  columns: z.array(z.string()),
  entity: entitySchema.optional(),
  blockedReason: z.string().optional(),
  file: z.string().optional(),
  deletedRows: count.optional(),
  codePage: z.string().optional(),
  samples: z.array(z.record(z.string(), cellSchema)).max(3).optional(),
  mappings: z.array(choiceSchema).optional(),
});
export type ImportTablePreview = z.infer<typeof tableSchema>;

/** What was found in a source, before anything is imported. */
export const previewSchema = z.object({
  jobId,
  filename: z.string(),
  format: z.string(),
  /** The old program, by name, or that nobody knows it. */
  profile: z.string(),
  warnings: z.array(z.string()),
  ignoredFiles: z.array(z.string()).optional(),
  /** The old shop's `name`, `address` and `nameUrdu`. */
  shopPreview: z.record(z.string(), z.string()).optional(),
  branches: z.array(z.object({ id: z.string(), name: z.string() })).optional(),
  tables: z.array(tableSchema),
});
export type ImportPreview = z.infer<typeof previewSchema>;

const issueSchema = z.object({
  table: z.string(),
  /** The first row with this problem, counted from 1. */
  row: z.int().optional(),
  reason: z.string(),
  count: z.int().optional(),
});
export type ImportIssue = z.infer<typeof issueSchema>;

/** What an import has done; also the report that people save. */
export const summarySchema = z.object({
  imported: count,
  skipped: count,
  issues: z.array(issueSchema),
  byEntity: z.partialRecord(entitySchema, count),
  skippedByEntity: z.partialRecord(entitySchema, count).optional(),
  /** The copy of the shop's data from before the import. */
  backupPath: z.string(),
  warnings: z.array(z.string()),
  archivePath: z.string().optional(),
  /** Inactive products that stand for goods which the old sales name and the old program had lost. */
  placeholders: count.optional(),
});
export type ImportSummary = z.infer<typeof summarySchema>;

/** Whether a source is from one of the programs whose data came before, where its own names don't tell. */
const questionSchema = z.object({
  /** With some names that each has brought. */
  programs: z.array(z.object({ program: z.int(), names: z.array(z.string()) })),
  /** The number that this one gets if it is none of them. */
  another: z.int(),
  /** Some names of the source. */
  names: z.array(z.string()),
});
export type ProgramQuestion = z.infer<typeof questionSchema>;

/** A job ends with exactly one of `done`, `error` and `cancelled`. */
export const importEventSchema = z.discriminatedUnion("type", [
  z.object({ type: z.literal("progress"), jobId, percent: z.number().min(0).max(100), message: z.string() }),
  z.object({ type: z.literal("preview"), jobId, preview: previewSchema }),
  /** Nothing is written yet: the job waits for a `commit` that answers. */
  z.object({ type: z.literal("question"), jobId, question: questionSchema }),
  z.object({
    type: z.literal("done"),
    jobId,
    summary: summarySchema,
    /** The records were only made ready for the shop server. */
    shopStaged: z.boolean().optional(),
  }),
  z.object({
    type: z.literal("error"),
    jobId,
    error: z.string(),
    /** With these the file's password is asked for, and `open` is sent with it. */
    code: z.enum(["password_required", "password_wrong"]).optional(),
    filePath: z.string().optional(),
  }),
  z.object({ type: z.literal("cancelled"), jobId }),
]);
export type ImportEvent = z.infer<typeof importEventSchema>;
