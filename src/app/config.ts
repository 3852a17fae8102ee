/** What this app is. */
export const appConfig = {
  appId: 'bln',
  appName: '簿朗通进销存流水记账软件',
  appTitle: '进销存流水记账平台',
  appVersion: 'v1.0.0',
  appVersionCheckUrl: import.meta.env.VITE_VERSION_CHECK_URL ?? '',
}

/** Where the maker is reached. What the server's public information says goes first. */
export const makerConfig = {
  serviceWeChat: 'bolangtong-kf',
  servicePhone: '400-000-0000',
  /** The page on which customers add the service account to their contacts. */
  serviceWeChatAddress: 'https://www.bolangtong.example/wechat',
  serviceHours: '工作日9:00至18:00',
  website: 'www.bolangtong.example',
  miniProgramId: '',
  helpAddress: 'https://www.bolangtong.example/help',
}
