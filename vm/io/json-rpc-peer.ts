/**
 * Pairs each request with its answer by number: the promise's two functions wait in a table until
 * a message without a method brings the same id back. A message with a method goes to
 * `didReceiveCall` instead, and its outcome is sent back if an id came along. Subclasses supply
 * the transport by overriding `_sendMessage` and passing what arrives to `_handleMessage`.
 */
interface OpenRequest {
  resolve: (result: any) => void;
  reject: (error: any) => void;
}

/** One end of a connection that carries JSON-RPC 2.0 in both directions. */
export class JsonRpcPeer {
  _requestID = 0;
  _openRequests: Record<number, OpenRequest> = {};

  sendRemoteRequest(method: string, params?: object): Promise<any> {
    const id = this._requestID++;
    return new Promise((resolve, reject) => {
      // Stored before sending, so that even an answer arriving during the send finds its request.
      this._openRequests[id] = {resolve, reject};
      this._sendMessage({jsonrpc: '2.0', method, params, id});
    });
  }

  sendRemoteNotification(method: string, params?: object): void {
    this._sendMessage({jsonrpc: '2.0', method, params});
  }

  didReceiveCall(method: string, params: any): unknown {
    throw new Error('Must override didReceiveCall');
  }

  _sendMessage(message: object): void {
    throw new Error('Must override _sendMessage');
  }

  _handleMessage(message: any): void {
    if (message.jsonrpc !== '2.0') {
      throw new Error(`Bad or missing JSON-RPC version in message: ${JSON.stringify(message)}`);
    }
    if (Object.hasOwn(message, 'method')) void this.#answer(message);
    else this.#settle(message);
  }

  /** For the end of the connection: nobody answers these requests any more. */
  _rejectOpenRequests(reason: unknown): void {
    const open = Object.values(this._openRequests);
    this._openRequests = {};
    for (const request of open) request.reject(reason);
  }

  #settle({id, result, error}: any): void {
    const request = this._openRequests[id];
    // An answer to an unknown or already settled id is dropped.
    if (!request) return;
    delete this._openRequests[id];
    if (error) request.reject(error);
    else request.resolve(result);
  }

  async #answer({method, params, id}: any): Promise<void> {
    // Compared with null rather than tested for truth, because 0 is a valid id.
    const expectsAnswer = id !== undefined && id !== null;
    try {
      const result = await this.didReceiveCall(method, params);
      // JSON leaves out undefined fields, so a call without a result is answered with null.
      if (expectsAnswer) this._sendMessage({jsonrpc: '2.0', id, result: result || null});
    } catch (error) {
      if (!expectsAnswer) throw error;
      this._sendMessage({jsonrpc: '2.0', id, error: error instanceof Error ? error.message : error});
    }
  }
}
