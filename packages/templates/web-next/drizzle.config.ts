import { existsSync } from "node:fs";
import { loadEnvFile } from "node:process";
import { defineConfig } from "drizzle-kit";

if (existsSync(".env.local")) loadEnvFile(".env.local");

// Changing tables needs a direct connection where the database offers one beside its pool.
// A "$" in a value of .env.local is written as "\$".
const url = (process.env.DATABASE_URL_UNPOOLED || process.env.DATABASE_URL)?.replaceAll("\\$", "$");
if (!url) throw new Error("DATABASE_URL is missing: set it in .env.local first.");

export default defineConfig({
  dialect: "postgresql",
  schema: "./src/db/schema.ts",
  dbCredentials: { url },
});
