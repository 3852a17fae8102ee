/// <reference types="vite/client" />

interface ImportMetaEnv {
  /** Root address of the server with its path prefix; empty: the page's own origin. */
  readonly VITE_API_BASE?: string
  /** Address of the JSON document that names the newest version; empty: no check. */
  readonly VITE_VERSION_CHECK_URL?: string
  /** When the app was built, to the minute: "202409180002". */
  readonly VITE_BUILD_STAMP: string
}
