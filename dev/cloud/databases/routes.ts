import { randomBytes } from 'node:crypto';
import { rm } from 'node:fs/promises';
import { join } from 'node:path';
import type { CloudDatabase } from '../../../shared/records/publishing/cloud-app.ts';
import type { Cloud } from '../cloud.ts';
import { Refusal, type Routes, type Said } from '../http/router.ts';
import { DatabaseDoor } from './database-door.ts';

interface StoredDatabase {
  password: string;
  port?: number;
  usedAt: number;
  restoredAt?: number;
}

const minute = 60_000;
const archivedAfterMs = 30 * 24 * 60 * minute;
const newPassword = () => randomBytes(24).toString('hex');

/** A PostgreSQL for each app that asks for one. */
export function databaseRoutes(cloud: Cloud): Routes {
  const { apps, settings } = cloud;
  const empty: { ofApp: Record<string, StoredDatabase> } = { ofApp: {} };
  const kept = cloud.keep('databases', empty, { ofApp: { '*': { password: 'string', usedAt: 'number' } } });
  const doors = new Map<string, DatabaseDoor>();
  const folderOf = (appId: string) => join(cloud.folder, 'databases', appId);

  function statusOf({ usedAt, restoredAt = 0 }: StoredDatabase): CloudDatabase['status'] {
    if (cloud.now() < restoredAt) return 'restoring';
    const overdue = cloud.now() - usedAt - archivedAfterMs;
    return overdue < 0 ? 'active' : overdue < minute ? 'archiving' : 'archived';
  }

  function use(database: StoredDatabase): boolean {
    if (statusOf(database) !== 'active') return false;
    if (cloud.now() - database.usedAt > minute)
      kept.change(() => Object.assign(database, { usedAt: cloud.now() }));
    return true;
  }

  /** Opens the database's port, and tells the app where that is. */
  async function open(appId: string, database: StoredDatabase): Promise<void> {
    const password = () => database.password;
    const idleMs = () => settings.idleMs;
    const door = new DatabaseDoor({ folder: folderOf(appId), password, idleMs, use: () => use(database) });
    doors.set(appId, door);
    const port = await door.open(database.port);
    const stored = apps.find(appId);
    if (port === database.port || !stored) return;
    // Whoever has taken the old port is told the old password by every client that still goes there.
    kept.change(() => Object.assign(database, { port, password: newPassword() }));
    const updated_at = new Date(cloud.now()).toISOString();
    apps.changeEnv(stored, (env) => {
      for (const [key, value] of Object.entries(valuesOf(database)))
        env[key] = { value, managed: true, updated_at };
    });
  }

  function databaseOf(appId: string): StoredDatabase {
    const database = kept.value.ofApp[appId];
    if (!database) throw new Refusal(404, texts.none);
    return database;
  }

  for (const [appId, database] of Object.entries(kept.value.ofApp)) void open(appId, database);
  cloud.onClose(() => Promise.all([...doors.values()].map((door) => door.close())));
  apps.addDetail(({ app }) => {
    const database = kept.value.ofApp[app.id];
    return database
      ? { database: { provider: 'PostgreSQL', region: 'local', status: statusOf(database) } }
      : {};
  });
  apps.onRemove(async ({ app }) => {
    kept.change(({ ofApp }) => delete ofApp[app.id]);
    await doors.get(app.id)?.close();
    doors.delete(app.id);
    await rm(folderOf(app.id), { recursive: true, force: true });
  });

  return {
    'POST /api/apps/:appId/database': apps.shared(async (_call, { app, owner }, user) => {
      if (kept.value.ofApp[app.id]) throw new Refusal(409, texts.exists);
      if (owner !== user.id) throw new Refusal(403, texts.ownerOnly);
      const database = { password: newPassword(), usedAt: cloud.now() };
      kept.change(({ ofApp }) => Object.assign(ofApp, { [app.id]: database }));
      await open(app.id, database);
      return { values: valuesOf(database) };
    }),
    'POST /api/apps/:appId/database/credentials': apps.shared((_call, { app }) => {
      const database = databaseOf(app.id);
      if (!use(database)) throw new Refusal(409, texts.archived);
      return { values: valuesOf(database) };
    }),
    'POST /api/apps/:appId/database/restore': apps.owned((_call, { app }) => {
      const database = databaseOf(app.id);
      if (['active', 'restoring'].includes(statusOf(database))) return;
      const usedAt = cloud.now();
      kept.change(() => Object.assign(database, { usedAt, restoredAt: usedAt + settings.restoreMs }));
    }),
  };
}

function valuesOf({ password, port }: StoredDatabase): Record<string, string> {
  // The first client waits while the database is made: on a busy computer for longer than drivers do by themselves.
  const url = `postgres://postgres:${password}@127.0.0.1:${port}/postgres?connect_timeout=120`;
  return { DATABASE_URL: url, DATABASE_URL_UNPOOLED: url };
}

const texts = {
  none: {
    zh: '这个产品还没有数据库',
    en: 'This product has no database yet',
    id: 'Produk ini belum punya database',
  },
  exists: {
    zh: '这个产品已经有数据库了',
    en: 'This product has a database already',
    id: 'Produk ini sudah punya database',
  },
  ownerOnly: {
    zh: '只有产品的主人能开通数据库',
    en: "Only the product's owner can give it a database",
    id: 'Hanya pemilik produk yang bisa mengaktifkan database',
  },
  archived: {
    zh: '数据库很久没用，已经归档。恢复之后才能连接',
    en: 'The database was archived after long disuse. It can be used once it is restored',
    id: 'Database diarsipkan karena lama tidak dipakai. Bisa dipakai lagi setelah dipulihkan',
  },
} satisfies Record<string, Said>;
