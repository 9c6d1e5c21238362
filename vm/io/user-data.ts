/**
 * Hands out the username that was posted to it last.
 */
export class UserData {
  #username = '';

  postData({username}: {username: string}): void {
    this.#username = username;
  }

  getUsername(): string {
    return this.#username;
  }
}
