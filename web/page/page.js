import RFB from "./novnc/core/rfb.js";
const viewer = new RFB(document.getElementById("screen"), `ws://${location.host}/`);
viewer.scaleViewport = true;
