// The instrument in a browser: its screen by VNC, and its front panel beside it.

import RFB from "./novnc/core/rfb.js";

// The panel: each section with its rows of keys and knobs, by the names of their tokens. A knob's last name is its push.
const sections = [
    ["Run Control", [key("Run / Stop", "HK_RUN_STOP"), key("Single", "HK_SINGLE"),
                     key("Auto Scale", "HK_AUTOSCALE"), key("Default Setup", "HK_DFLT_SETUP")]],
    ["Horizontal", [knob("Scale", "HKNB_TIMESDIV", "PK_TIMESDIV"), key("Horiz", "HK_HORIZONTAL"),
                    key("Zoom", "HK_ZOOM"), knob("Position", "HKNB_TIMEPOS", "PK_TIMEPOS"),
                    key("Search", "HK_SEARCH"), key("Navigate", "HK_NAVIGATE"),
                    keys(["◀", "HK_NAV_LEFT"], ["■", "HK_NAV_STOP"], ["▶", "HK_NAV_RIGHT"])]],
    ["Trigger", [knob("Level", "HKNB_TRIG_LEVEL", "PK_TRIG_LEVEL"), key("Trigger", "HK_TRIGGER"),
                 key("Mode Coupling", "HK_MODE_CPLG"), key("Force Trigger", "HK_FORCE_TRIG")]],
    ["Vertical", [...each((n) => knob("Scale", `HKNB_CH${n}VOLT`, `PK_CH${n}VOLT`)),
                  ...each((n) => key(`${n}`, `HK_CH${n}MODE`, `channel${n}`)),
                  ...each((n) => knob("Position", `HKNB_CH${n}POS`, `PK_CH${n}POS`))]],
    ["Entry", [knob("Entry", "HKNB_ENTRY", "PK_ENTRY"), key("Back", "HK_MENU_OFF"), key("Help", "HK_HELP"),
               key("Intensity", "HK_WFM_INTENSITY"),
               knob("Intensity", "HKNB_WFM_INTENSITY", "PK_WFM_INTENSITY", "intensity-knob")]],
    ["Measure", [knob("Cursors", "HKNB_CURSORS", "PK_CURSORS_SEL"), key("Cursors", "HK_CURSORS"),
                 key("Meas", "HK_MEASURE"), key("Analyze", "HK_ANALYZE")]],
    ["Waveform", [key("Acquire", "HK_ACQUIRE"), key("Display", "HK_DISPLAY"), key("Clear Display", "HK_CLEAR_DISP"),
                  key("Wave Gen", "HK_WAVEGEN")]],
    ["Tools", [key("Save Recall", "HK_SAVE_RECALL"), key("Print", "HK_PRINT"), key("Utility", "HK_UTILITY"),
               key("Quick Action", "HK_QUICK_ACTION")]],
    ["More Sources", [knob("Scale", "HKNB_MUX_SCALE", "PK_MUX_SCALE"), key("Digital", "HK_DIGMODE"),
                      key("Math", "HK_MATH"), knob("Position", "HKNB_MUX_POS", "PK_MUX_POS"),
                      key("Label", "HK_LABEL"), key("Serial", "HK_SERIAL_DECODE"), key("Ref", "HK_REF_WFM")]],
];

// Lamps in the keys, as the instrument numbers them.
const lamps = {
    HK_CH1MODE: 1, HK_CH2MODE: 3, HK_CH3MODE: 5, HK_CH4MODE: 7, HK_DIGMODE: 8, HK_ANALYZE: 12, HK_MATH: 13,
    HK_SINGLE: 14, HK_RUN_STOP: 16, HK_SEARCH: 17, HK_ZOOM: 18, HK_WAVEGEN: 20, HK_SERIAL_DECODE: 22, HK_REF_WFM: 23,
};
const lampStopped = 15;
const hasFourChannels = 28, hasIntensityKnob = 29;  // behind the lamps: what not every panel has

// --- What is sent: key symbols that stand for commands to the panel

const panelKeySymbols = 0x11000000;
const command = {keyDown: 6, keyUp: 7, keyHeld: 8, keyUpAfterHold: 9, turnKnob: 10, turnWheel: 11, tellLamps: 255};
const clockwise = 1, counterClockwise = 2;

let viewer = null;
const tokens = await readTokens();

async function readTokens() {
    const table = await (await fetch("front_panel_tokens.inc")).text();
    return Object.fromEntries([...table.matchAll(/^TOKEN.*$/gm)].flatMap(([line]) => [...line.matchAll(/\((\w+)\)/g)])
        .map(([, name], number) => [name, number]));
}

function send(name, first = 0, second = 0) {
    viewer?.sendKey(panelKeySymbols | command[name] << 16 | first << 8 | second, null, true);
}

// --- Keys and knobs

function each(make) {  // analog channel
    return [1, 2, 3, 4].map((n) => () => {
        const made = make(n)();
        made.classList.add(`of-channel${n}`);
        return made;
    });
}

function element(kind, className, text = "") {
    const made = document.createElement(kind);
    made.className = className;
    made.textContent = text;
    return made;
}

// Calls back when the element is pressed and let go; what is typed goes on to the screen.
function onPress(target, down, up) {
    target.addEventListener("pointerdown", (event) => {
        event.preventDefault();
        if (event.button !== 0) return;
        target.setPointerCapture(event.pointerId);
        target.classList.add("pressed");
        down();
        const end = () => {
            target.removeEventListener("pointerup", end);
            target.removeEventListener("pointercancel", end);
            target.classList.remove("pressed");
            up();
        };
        target.addEventListener("pointerup", end);
        target.addEventListener("pointercancel", end);
    });
    target.addEventListener("contextmenu", (event) => event.preventDefault());
}

// Held for a second, a key shows its help.
function pressesKey(target, token) {
    let timer = null, isHeld = false;
    onPress(target, () => {
        isHeld = false;
        send("keyDown", tokens[token]);
        timer = setTimeout(() => {
            isHeld = true;
            send("keyHeld", tokens[token]);
        }, 1000);
    }, () => {
        clearTimeout(timer);
        send(isHeld ? "keyUpAfterHold" : "keyUp", tokens[token]);
    });
}

function turnsKnob(target, token, direction) {
    let timer = null;
    const turn = () => send("turnKnob", tokens[token], direction);
    onPress(target, () => {
        turn();
        timer = setTimeout(() => { timer = setInterval(turn, 80); }, 400);
    }, () => clearInterval(timer));
}

function key(label, token, className = "") {
    return () => {
        const made = element("button", `key ${className}`, label);
        made.dataset.token = token;
        pressesKey(made, token);
        return made;
    };
}

function keys(...all) {
    return () => {
        const made = element("div", "keys");
        made.append(...all.map(([label, token]) => key(label, token)()));
        return made;
    };
}

function knob(label, token, push, className = "") {
    return () => {
        const made = element("div", `knob ${className}`);
        const left = element("button", "turn", "‹"), cap = element("button", "cap"), right = element("button", "turn", "›");
        turnsKnob(left, token, counterClockwise);
        turnsKnob(right, token, clockwise);
        pressesKey(cap, push);
        made.title = "Click beside the knob or use the wheel to turn it; click on it to push it";
        made.addEventListener("wheel", (event) => {
            event.preventDefault();
            const kind = token === "HKNB_ENTRY" ? "turnWheel" : "turnKnob";  // in a list, up is up
            send(kind, tokens[token], event.deltaY < 0 ? clockwise : counterClockwise);
        }, {passive: false});
        made.append(left, cap, right, element("label", "", label));
        return made;
    };
}

for (const [title, parts] of sections) {
    const section = element("section", title.toLowerCase().replace(" ", "-"));
    section.append(element("h2", "", title), ...parts.map((make) => make()));
    document.getElementById(section.querySelector(".knob") ? "knobs" : "general").append(section);
}

// --- The screen

function showAlone() {
    document.body.classList.toggle("alone");
    document.querySelector("#screen canvas")?.focus({preventScroll: true});
}
document.getElementById("alone").addEventListener("click", showAlone);
window.addEventListener("keydown", (event) => {  // before the screen sends it to the instrument
    if (event.key !== "F9") return;
    event.preventDefault();
    event.stopPropagation();
    showAlone();
}, true);

function showLamps(bits) {
    const shines = (lamp) => (bits >>> lamp & 1) === 1;
    for (const [token, lamp] of Object.entries(lamps)) {
        document.querySelector(`[data-token=${token}]`).classList.toggle("lit", shines(lamp));
    }
    document.querySelector("[data-token=HK_RUN_STOP]").classList.toggle("stopped", shines(lampStopped));
    document.body.classList.toggle("two-channels", !shines(hasFourChannels));
    document.body.classList.toggle("no-intensity-knob", !shines(hasIntensityKnob));
}

function connect() {
    const address = new URL("vnc", location.href);
    address.protocol = location.protocol === "https:" ? "wss:" : "ws:";
    const screen = document.getElementById("screen");
    const next = new RFB(screen, address.href);
    next.scaleViewport = true;
    next.addEventListener("connect", () => {
        viewer = next;
        screen.querySelector("canvas").focus({preventScroll: true});
        document.body.classList.add("connected");
        send("tellLamps");
    });
    next.addEventListener("desktopname", (event) => { document.title = event.detail.name; });
    next.addEventListener("clipboard", (event) => showLamps(parseInt(event.detail.text, 16)));
    next.addEventListener("disconnect", () => {  // the instrument may be starting anew
        viewer = null;
        document.body.classList.remove("connected");
        setTimeout(connect, 1000);
    });
}
connect();
