/*
 * Keeps a summary of each app's Android signing key and serves the routes that read, upload and
 * generate it. An uploaded file is opened with its password to prove that the two fit and to get
 * at the certificate. A generated key joins the same path once its certificate exists: both end in
 * keep, which guards a stored key against being overwritten by accident.
 */
import { createHash, X509Certificate } from 'node:crypto';
import { Socket } from 'node:net';
import { createSecureContext, TLSSocket } from 'node:tls';
import type { KeystoreSummary } from '../../../shared/records/publishing/publishing.ts';
import { selfSigned } from '../../self-signed.ts';
import type { StoredApp } from '../apps.ts';
import type { Cloud } from '../cloud.ts';
import { Refusal, type Routes, textOf } from '../http/router.ts';

/** The key that signs an app for Google Play. Only its alias and certificate are kept, never a password. */
export function keystore(cloud: Cloud): Routes {
  const { apps, releases } = cloud;

  function keep({ app }: StoredApp, replace: unknown, alias: string, certificate: X509Certificate) {
    // Only the boolean true replaces a stored key; a missing value or the string 'true' gets 409.
    if (releases.of(app.id).keystore && replace !== true) throw new Refusal(409, texts.exists);
    const summary: KeystoreSummary = {
      exists: true,
      key_alias: alias || 'upload',
      cert_sha1: certificate.fingerprint,
    };
    releases.change(app.id, (release) => Object.assign(release, { keystore: summary }));
    return summary;
  }

  return {
    'GET /api/apps/:appId/android-keystore': apps.owned((_call, { app }) => ({
      keystore: releases.of(app.id).keystore ?? { exists: false },
    })),
    'PUT /api/apps/:appId/android-keystore': apps.owned(({ body }, stored) => {
      const file = Buffer.from(textOf(body.keystore_b64), 'base64');
      const certificate = openKeystore(file, String(body.store_password ?? ''));
      if (!certificate) throw new Refusal(400, texts.unreadable);
      return { keystore: keep(stored, body.replace, textOf(body.key_alias), certificate) };
    }),
    'POST /api/apps/:appId/android-keystore/generate': apps.owned(({ body }, stored) => {
      // Its key is dropped, since nothing is ever signed here.
      const { certificate } = selfSigned({ name: `${stored.app.slug} (local cloud)`, from: cloud.now() });
      // cert_pem goes out with this answer only. keep stores just the fingerprint, so a later GET
      // can't show the certificate again.
      return {
        keystore: { ...keep(stored, body.replace, '', certificate), cert_pem: certificate.toString() },
      };
    }),
  };
}

/** The key's certificate, when the file is a key store and the password is its own. */
function openKeystore(file: Buffer, password: string): X509Certificate | undefined {
  try {
    // 0xfeedfeed starts a JKS file; anything else is tried as PKCS #12. A file of under four bytes
    // makes the read itself throw, and the catch turns that, like other failures to parse, into
    // the undefined that the upload route answers with 400.
    return file.readUInt32BE() === 0xfeedfeed ? openJks(file, password) : openPkcs12(file, password);
  } catch {
    return undefined;
  }
}

function openPkcs12(pfx: Buffer, passphrase: string): X509Certificate | undefined {
  // The TLS context does the work of decrypting the PKCS #12 file, and throws when the passphrase
  // is wrong. The socket is never connected; it only hands back the context's own certificate.
  const socket = new TLSSocket(new Socket(), { secureContext: createSecureContext({ pfx, passphrase }) });
  const certificate = socket.getX509Certificate();
  socket.destroy();
  return certificate;
}

/** The file ends in a digest over the password, a fixed phrase and all before it. */
function openJks(file: Buffer, password: string): X509Certificate | undefined {
  // The password is hashed as two bytes per character, high byte first. Node writes utf16le low
  // byte first, so swap16 turns 61 00 into 00 61 for 'a'.
  const digest = createHash('sha1')
    .update(Buffer.from(password, 'utf16le').swap16())
    .update('Mighty Aphrodite')
    .update(file.subarray(0, -20))
    .digest();
  if (!digest.equals(file.subarray(-20))) return undefined;
  // The type name is followed by a four-byte big-endian length and then the certificate itself.
  // The first match is taken, so of several certificates only that one is read.
  const at = file.indexOf('X.509') + 'X.509'.length;
  return new X509Certificate(file.subarray(at + 4, at + 4 + file.readUInt32BE(at)));
}

const texts = {
  exists: {
    zh: '这个 App 已经有签名密钥了',
    en: 'This app already has a signing key',
    id: 'App ini sudah punya kunci penandatanganan',
  },
  unreadable: {
    zh: '打不开这个密钥文件，请检查文件和密码',
    en: "The keystore can't be opened. Check the file and its password",
    id: 'Keystore tidak bisa dibuka. Periksa file dan kata sandinya',
  },
};
