/** From now on requests for a camera or microphone prefer the devices that the user chose for the application. */
export function installPreferredMediaDevices(): void {
  const {mediaDevices} = navigator;
  const bridge = window.EditorPreload;
  if (!mediaDevices || !bridge) return;
  const capture = mediaDevices.getUserMedia.bind(mediaDevices);
  mediaDevices.getUserMedia = async constraints => {
    const [devices, {microphone, camera}] = await Promise.all([
      mediaDevices.enumerateDevices(),
      bridge.getPreferredMediaDevices()
    ]);
    const prefer = (kind: 'audio' | 'video', deviceId: string | null): void => {
      const isConnected = devices.some(device => device.kind === `${kind}input` && device.deviceId === deviceId);
      if (!constraints?.[kind] || !deviceId || !isConnected) return;
      // The browser takes a mere wish for the first device.
      constraints[kind] = {...(constraints[kind] === true ? {} : constraints[kind]), deviceId: {exact: deviceId}};
    };
    prefer('audio', microphone);
    prefer('video', camera);
    return capture(constraints);
  };
}
