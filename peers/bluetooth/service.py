"""Plays the Bluetooth service of a Linux desktop on a private bus.

Its argument lists the paired serial devices as JSON. Each is a TCP server on this machine.
"""

import json
import socket
import sys

import dbus
import dbus.service
from dbus.mainloop.glib import DBusGMainLoop
from gi.repository import GLib

SERIAL_PORT = "00001101-0000-1000-8000-00805f9b34fb"
ADAPTER = "/org/bluez/hci0"

DBusGMainLoop(set_as_default=True)
bus = dbus.SystemBus()
profiles = {}


class Device(dbus.service.Object):
    def __init__(self, address, name, port, **_):
        self.path = f"{ADAPTER}/dev_{address.replace(':', '_')}"
        self.port = port
        self.properties = {
            "Address": address,
            "Name": name,
            "Alias": name,
            "Paired": True,
            "Adapter": dbus.ObjectPath(ADAPTER),
            "UUIDs": dbus.Array([SERIAL_PORT], "s"),
        }
        super().__init__(bus, self.path)

    @dbus.service.method("org.bluez.Device1", "s", async_callbacks=("done", "failed"))
    def ConnectProfile(self, uuid, done, failed):
        try:
            line = socket.create_connection(("127.0.0.1", self.port))
        except OSError:
            failed(dbus.DBusException("Host is down", name="org.bluez.Error.Failed"))
            return
        with line:
            arguments = (self.path, dbus.types.UnixFd(line), {})
            bus.call_async(
                *profiles[uuid], "org.bluez.Profile1", "NewConnection", "oha{sv}", arguments, done, failed
            )


class Manager(dbus.service.Object):
    @dbus.service.method("org.bluez.ProfileManager1", "osa{sv}", sender_keyword="sender")
    def RegisterProfile(self, path, uuid, options, sender):
        profiles[uuid] = (sender, path)

    @dbus.service.method("org.bluez.ProfileManager1", "o")
    def UnregisterProfile(self, path):
        pass


class Root(dbus.service.Object):
    @dbus.service.method("org.freedesktop.DBus.ObjectManager", "", "a{oa{sa{sv}}}")
    def GetManagedObjects(self):
        return {
            "/org/bluez": {"org.bluez.ProfileManager1": {}, "org.bluez.AgentManager1": {}},
            ADAPTER: {"org.bluez.Adapter1": {"Address": "02:00:00:00:00:00", "Powered": True}},
            **{device.path: {"org.bluez.Device1": device.properties} for device in devices},
        }


devices = [Device(**device) for device in json.loads(sys.argv[1])]
objects = [Root(bus, "/"), Manager(bus, "/org/bluez"), dbus.service.BusName("org.bluez", bus)]
print("ready", flush=True)
GLib.MainLoop().run()
