import { networkInterfaces } from "node:os";
import type { NextConfig } from "next";

/** The addresses under which a phone in the same network reaches this computer. */
const ownAddresses = Object.values(networkInterfaces()).flatMap((list) =>
  (list ?? []).map((entry) => entry.address),
);

const config: NextConfig = {
  // Starting the page must not write notes for other tools into the project.
  agentRules: false,
  experimental: { agentUpgrade: false },
  allowedDevOrigins: ownAddresses,
  devIndicators: false,
  turbopack: { root: process.cwd() },
};

export default config;
