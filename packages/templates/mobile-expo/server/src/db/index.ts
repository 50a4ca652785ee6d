import { drizzle, type PostgresJsDatabase } from "drizzle-orm/postgres-js";
import postgres from "postgres";
import * as schema from "./schema";

let connection: PostgresJsDatabase<typeof schema> | undefined;

/** The database, connected on first use. Only for code that runs on the server. */
export function db(): PostgresJsDatabase<typeof schema> {
  if (!process.env.DATABASE_URL) throw new Error("DATABASE_URL is missing: set it in .env.local first.");
  connection ??= drizzle(postgres(process.env.DATABASE_URL, { prepare: false }), { schema });
  return connection;
}
