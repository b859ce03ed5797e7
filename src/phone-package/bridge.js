// The phone's shell puts its own bridge script in this file's place when it is packed around the app.
