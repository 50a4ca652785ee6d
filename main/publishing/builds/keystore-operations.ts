import { readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { publish } from '../../../shared/bridge/areas/release/publish.ts';
import type { PublishingParts } from '../board/parts.ts';
import { publishText } from '../errors.ts';

interface KeystoreOperations extends Pick<PublishingParts, 'handle' | 'client' | 'dialogs' | 'downloads'> {
  /** Both refuse what can't be published; only the first makes a cloud app. */
  appIdOf(projectId: string): Promise<string>;
  boundAppIdOf(projectId: string): Promise<string | null | undefined>;
}

/** The key for Android uploads lives in the cloud. Its passwords pass through here and are kept nowhere. */
export function registerKeystoreOperations(parts: KeystoreOperations): void {
  const { handle, client, dialogs, downloads, appIdOf, boundAppIdOf } = parts;

  handle(publish.publishKeystore, async (_page, projectId) => {
    const appId = await boundAppIdOf(projectId);
    return appId ? client.keystore(appId) : { exists: false };
  });

  handle(publish.publishUploadKeystore, async (_page, { projectId, ...form }) => {
    await boundAppIdOf(projectId);
    const [file] = await dialogs.open({
      title: publishText('pubs.pickKeystore'),
      filters: [{ name: 'Keystore', extensions: ['p12', 'pfx', 'keystore', 'jks'] }],
    });
    if (!file) return null;
    const { storePassword, keyAlias, keyPassword, replace } = form;
    return client.uploadKeystore(await appIdOf(projectId), {
      keystore_b64: await readFile(file, 'base64'),
      store_password: storePassword,
      ...(keyAlias && { key_alias: keyAlias }),
      ...(keyPassword && { key_password: keyPassword }),
      ...(replace && { replace }),
    });
  });

  handle(publish.publishGenerateKey, async (_page, { projectId, replace }) =>
    client.generateKeystore(await appIdOf(projectId), replace === true),
  );

  handle(publish.publishSavePem, async (_page, pem) => {
    const file = await dialogs.save({
      title: publishText('pubs.savePem'),
      suggested: join(downloads, 'upload_certificate.pem'),
      filters: [{ name: 'PEM', extensions: ['pem'] }],
    });
    if (file) await writeFile(file, pem);
    return Boolean(file);
  });
}
