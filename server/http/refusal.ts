/** The request can't be done, and the user is told why. Nothing it has changed stays. */
export class Refusal extends Error {
  constructor(
    readonly msg: string,
    readonly status = 400,
  ) {
    super(msg)
  }
}

export function refuse(msg: string): never {
  throw new Refusal(msg)
}

export function forbid(msg = '您没有这项操作的权限'): never {
  throw new Refusal(msg, 403)
}

export function signedOut(): never {
  throw new Refusal('未登录', 401)
}
