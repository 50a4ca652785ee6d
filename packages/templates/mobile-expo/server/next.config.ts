import type { NextConfig } from "next";

const config: NextConfig = {
  // Starting the server must not write notes for other tools into the project.
  agentRules: false,
  experimental: { agentUpgrade: false },
  devIndicators: false,
  turbopack: { root: process.cwd() },
  // The app asks from other addresses: a browser preview, a published website. It signs in with a header, not a cookie.
  headers: async () => [
    {
      source: "/api/:path*",
      headers: [
        { key: "Access-Control-Allow-Origin", value: "*" },
        { key: "Access-Control-Allow-Methods", value: "GET, POST, PUT, PATCH, DELETE, OPTIONS" },
        { key: "Access-Control-Allow-Headers", value: "Authorization, Content-Type" },
        { key: "Access-Control-Max-Age", value: "86400" },
      ],
    },
  ],
};

export default config;
