// The tables of this project. After a change, `pnpm db:push` brings the database in line.
//
// import { pgTable, serial, text, timestamp } from "drizzle-orm/pg-core";
//
// export const notes = pgTable("notes", {
//   id: serial("id").primaryKey(),
//   text: text("text").notNull(),
//   createdAt: timestamp("created_at", { withTimezone: true }).notNull().defaultNow(),
// });

export {};
